#pragma once

#include "engine/async/Task.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Fields;

/// Which bundles belong to a version of the game, and what is in them.
struct Manifest {
    struct Entry {
        std::string Name;  ///< "ui.bundle"
        std::string Hash;  ///< SHA-256 of the file, in hexadecimal digits
        int64_t Size = 0;
        bool Preload = false;  ///< needed before the game may start
        std::vector<std::string> Groups;
        std::vector<std::string> Assets;

        /// The name with the hash, "ui_5f3a….bundle": versions lie beside each other.
        std::string FileName() const;
        void Describe(Fields& pFields);
    };
    std::string Version;  ///< what the game calls this state of its content
    std::vector<Entry> Bundles;

    /// Throws DataError.
    static Manifest Parse(std::string_view pText, const std::string& pFile);
    std::string ToText() const;
    void Describe(Fields& pFields);
};

/// "updateinfo.json": where the newest manifest lies and what its bytes must hash to.
struct UpdateInfo {
    std::string Manifest;
    std::string Hash;
    std::string Signature;  ///< of the hash; for games that ask for one
    void Describe(Fields& pFields);
};

/// What came from the server, or why nothing did.
template <class T>
struct Fetched {
    std::optional<T> Value;
    std::string Error;
};

/// What a wish for assets comes to: the bundles that it means, and which of them are still to be downloaded.
struct DownloadPlan {
    int Matched = 0;
    int64_t Bytes = 0;
    std::vector<Manifest::Entry> Missing;
};

/// Bundles on their way into the download folder. Letting go of it stops it.
class Download {
public:
    bool Done() const { return mTask.Done(); }
    bool Succeeded() const { return Done() && mError.empty(); }
    const std::string& Error() const { return mError; }
    /// Whether a bundle was published damaged: another try would bring the same.
    bool IsUseless() const { return mIsUseless; }
    int64_t Bytes() const;
    int64_t TotalBytes() const { return mTotal; }
    /// 0 to 1.
    float Progress() const;

private:
    friend class Packages;
    Task<> Run(std::vector<Manifest::Entry> pBundles, double pTimeout);
    Task<std::string> Fetch(const Manifest::Entry& pBundle, double pTimeout);

    int64_t mTotal = 0;
    int64_t mFinished = 0;
    std::shared_ptr<struct HttpProgress> mCurrent;
    std::string mError;
    bool mIsUseless = false;
    Task<> mTask;
};

/// Assets that came after the game was installed: one folder of bundles, and the manifest that says which of them
/// count. A file takes its name in the folder only after its size and hash were found right and all of it was unpacked.
class Packages {
public:
    static std::filesystem::path Folder();
    /// The address below which the server has all files.
    static std::string DownloadUrl;

    /// Takes up the manifest saved last. False when there is none that fits; then only what ships with the game counts.
    static bool Start();
    static const Manifest& Current();
    static void SetCurrent(Manifest pManifest);
    /// Compares the manifest's files with their hashes, on workers. A damaged one is deleted and counts as missing from
    /// then on, as does one that cannot be unpacked.
    static Task<> Verify(const Manifest& pManifest = Current());
    /// Makes the current manifest that of the next start.
    static bool SaveCurrent();
    static std::filesystem::path SavedManifest();

    // Time-outs are seconds, 0 for none; a download's counts from its latest byte.
    static Task<Fetched<UpdateInfo>> FetchUpdateInfo(double pTimeout);
    static Task<Fetched<Manifest>> FetchManifest(UpdateInfo pInfo, double pTimeout);

    static DownloadPlan PlanPreload(const Manifest& pManifest);
    static DownloadPlan PlanGroups(const Manifest& pManifest, std::span<const std::string> pGroups);
    static DownloadPlan PlanAssets(const Manifest& pManifest, std::span<const std::string> pAddresses);
    static std::shared_ptr<Download> Begin(const DownloadPlan& pPlan, double pTimeout);

    static bool HasGroup(std::string_view pGroup);
    /// Deletes downloaded bundles, but for those that another group that is here has, too; returns how many there were.
    static int RemoveGroups(std::span<const std::string> pGroups);
    static int RemoveAssets(std::span<const std::string> pAddresses);
    /// Deletes whatever the current manifest does not name, a few files a frame: what older versions have left.
    /// One without bundles deletes nothing.
    static Task<> RemoveObsolete();

    /// Whether a bundle with this asset is here, and its bytes.
    static bool Has(std::string_view pAddress);
    static std::optional<std::string> Read(std::string_view pAddress);

private:
    friend class Download;
    static void FindPresent();
};

}  // namespace Engine
