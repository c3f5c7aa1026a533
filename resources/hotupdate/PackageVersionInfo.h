#pragma once

#include <string>
#include <string_view>

namespace ZelFW::BuildPackage {

/// How a published update of the content is offered.
enum class ReGengXinType { ForceReGengXin, CanSkipReGengXin, ShowReGengXin };
/// What a newer record means for an older one: nothing, a new package from the store, or new content.
enum class UpdateMsgType { NoUpdate, NeedBigUpdate, ForceBigUpdate, NeedReGengXin, ForceReGengXin, CanSkipReGengXin };
enum class GameMode { Development, Release };

/// The service's servers, for players and for developers; HotUpdate.json knows their addresses.
struct NetTypeInfo {
    const char* Name;  ///< as scripts call it
    int Value;
    const char* Label;
    bool IsRelease = false;
};
inline constexpr NetTypeInfo NetTypes[] = {{"InLineNetType", 0, "内网"},
                                           {"InLineLanBNetType", 100, "内网_LanB"},
                                           {"InLineLanBLocalNetType", 101, "内网_LanB本地"},
                                           {"InLineLanCLocalNetType", 102, "内网_LanC本地"},
                                           {"OutLineTestNetType", 1, "外网测试", true},
                                           {"OutLineNetType", 2, "外网", true},
                                           {"InLine1NetType", 103, "新内网"}};
bool IsNetTypeValid(int pNetType);

/// One build of the game and one state of its downloaded content. There are three: the one in the package, the one of
/// the last run, and the one that the version service has published.
struct PackageVersionInfo {
    std::string Branch;   ///< letters and digits
    std::string Version;  ///< of the package, "1.4.2"
    int NewVersion = 0;   ///< 1 when the service offers a new package, 2 when it demands one
    ReGengXinType UpdateType = ReGengXinType::ForceReGengXin;
    std::string ReGengXinVersion;  ///< of the content, counted from 1
    bool IsCompletePackage = false;
    int CanSdkInit = 1;
    bool IsTestMode = true;
    std::string RemoteAssetsHost;
    std::string RemoteReGengXinRootPath;
    bool IsReleaseServer = false;
    int NetType = 2;  ///< which of the service's servers
    ZelFW::BuildPackage::GameMode GameMode = ZelFW::BuildPackage::GameMode::Development;
    bool IsCompressJsonAndLua = false;

    /// Throws std::runtime_error when the text is no such record. Names count whatever their letter case; others are
    /// ignored.
    static PackageVersionInfo Parse(std::string_view pText);
    std::string ToText() const;
    /// A text for the log: "Branch: Main, Version: 1.4.2, …"
    std::string ToString() const;

    /// False, with a line in the log, when a field cannot be right: the branch has other characters, the version not
    /// three numbers, …
    bool CheckValid() const;

    /// "1.4.2.7"
    std::string GetFullVersionString() const { return Version + "." + ReGengXinVersion; }
    /// The address below which the content for this record lies.
    std::string GetRemoteAssetsRootPath(std::string_view pPlatform) const;

    // What this record, the newer one, means for an older one. Versions that cannot be compared mean nothing.
    UpdateMsgType CheckNeedUpdate(const PackageVersionInfo& pLast) const;
    /// Only the content: for players who do not want the new package.
    UpdateMsgType CheckNeedReGengXin(const PackageVersionInfo& pLast) const;
    /// Whether this version was installed over pLast.
    bool CheckVersionCover(const PackageVersionInfo& pLast) const;
    /// The older record is the one whose content to use: this one has a lower version, or one that says nothing.
    bool CheckUseUrl(const PackageVersionInfo& pLast) const;
};

}  // namespace ZelFW::BuildPackage
