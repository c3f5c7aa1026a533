#pragma once

#include "engine/async/Task.h"
#include "resources/hotupdate/PackageVersionInfo.h"

namespace ZelFW {

using BuildPackage::PackageVersionInfo;
class HotUpdatePrompts;

/// The record in the package and that of the last run.
class PackageVersionInfoStorage {
public:
    /// Throws std::runtime_error when the package has none: nothing works without it.
    PackageVersionInfoStorage();

    /// Any package counts as one for developers in this run.
    static inline bool IsForDevelopers = false;

    const PackageVersionInfo& BuiltIn() const { return mBuiltIn; }
    /// The state in force: that of the last run, with the server and the formats of this package.
    const PackageVersionInfo& Current() const { return mCurrent; }
    bool Save(PackageVersionInfo pRecord);
    /// The next start will be as the first one.
    bool ClearCachedPackageVersionInfo();

    /// A package for tests, unless the version service says otherwise.
    bool IsTestMode = false;

    /// To be called before Packages::Start: after an installation over another version, branch or server, what was
    /// downloaded for that no longer counts; nor does content that nobody knows the version of.
    void CoverInstallCleanup() const;

    /// Notes that the game starts with the present content, until the hall has worked with it. False for what ships,
    /// which has nothing to prove. It is played, too, where some of the downloaded content is missing: new files may not
    /// fit shipped ones, and say nothing of the whole.
    static bool TryContent();
    static void AcceptContent();
    /// The trial goes on until a level's window has opened, whenever that is.
    static bool HasLevels();
    static void AcceptLevels();
    /// Content that cannot be installed or played is not taken again, and the next start goes without it.
    static void RefuseContent(const std::string& pVersion);
    /// Gives up refused content, and such with which several starts in a row have ended before the hall worked. One
    /// such start may have been ended by the player or the phone. Packages::Start comes before this.
    void DropBadContent();
    bool IsRefused(const PackageVersionInfo& pOffer) const;

    /// Finds out what kind of start this is, and makes Current() right for it. True for the first start ever. A full disk
    /// may keep it from changing whose game this is: it then asks for room, and goes on when there is some.
    Engine::Task<bool> UpdateCurrent(HotUpdatePrompts& pPrompts);

private:
    bool IsEnvironmentChanged() const;
    bool IsCoverInstall() const;

    PackageVersionInfo mBuiltIn;
    PackageVersionInfo mCurrent;
    bool mHasCached = false;
    bool mIsDamaged = false;  // the record of the last run
};

}  // namespace ZelFW
