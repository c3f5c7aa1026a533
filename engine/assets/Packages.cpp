/*
 * Keeps the downloaded bundles on disk in step with a manifest and answers which of them has an
 * address. SetCurrent takes a manifest and FindPresent rebuilds sPresent and sAddresses from the
 * files; whatever adds or removes bundle files has to be followed by FindPresent, or the tables
 * name files that are gone. An update goes from FetchUpdateInfo to FetchManifest, then through a
 * plan to Begin, whose Download fetches the missing bundles in turn. A damaged file is deleted, so
 * that the next plan lists it as missing.
 */
#include "engine/assets/Packages.h"

#include "engine/assets/Bundle.h"
#include "engine/async/Jobs.h"
#include "engine/core/Data.h"
#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/net/Http.h"

#include <algorithm>
#include <map>
#include <set>

namespace Engine {
namespace fs = std::filesystem;
namespace {

constexpr const char* ManifestFile = "versions.json";

Manifest sCurrent;
// The bundles of the current manifest that are here, and which of them has an address.
std::vector<Bundle> sPresent;
// From an address to an index in sPresent, so both are only ever rebuilt together.
std::map<std::string, size_t, std::less<>> sAddresses;

fs::path PathOf(const Manifest::Entry& pBundle) {
    return Packages::Folder() / pBundle.FileName();
}

bool HasSize(const fs::path& pFile, int64_t pSize) {
    std::error_code error;
    // On failure file_size gives the largest number and sets error, so a missing file counts as a
    // wrong size.
    return fs::file_size(pFile, error) == static_cast<uint64_t>(pSize) && !error;
}

// Compares sizes only, which is cheap enough to ask for every bundle. The contents are checked by
// Download::Fetch on arrival and by Packages::Verify later.
bool IsPresent(const Manifest::Entry& pBundle) {
    return HasSize(PathOf(pBundle), pBundle.Size);
}

bool HasHash(const fs::path& pFile, const std::string& pHash) {
    const std::optional<std::string> bytes = ReadFile(pFile);
    return bytes && Sha256(*bytes) == pHash;
}

// Unpacks every asset once, because Bundle::Open looks at the sizes only and would not notice
// damaged data.
bool CanBeUnpacked(const fs::path& pFile) {
    const std::optional<Bundle> bundle = Bundle::Open(pFile);
    return bundle && std::ranges::all_of(bundle->Entries(),
                                         [&](const auto& pEntry) { return bundle->Read(pEntry.first).has_value(); });
}

// What becomes of every bundle that turns out damaged or gone: without its file, the next plan has it again.
void Refuse(const fs::path& pFile) {
    Log::Error(pFile.filename().string() + " is damaged or gone and has to come again");
    std::error_code error;
    fs::remove(pFile, error);
}

bool Overlap(std::span<const std::string> pA, std::span<const std::string> pB) {
    // False when either list is empty.
    return std::find_first_of(pA.begin(), pA.end(), pB.begin(), pB.end()) != pA.end();
}

template <class Match>
DownloadPlan Plan(const Manifest& pManifest, const Match& pMatch) {
    DownloadPlan plan;
    for (const Manifest::Entry& bundle : pManifest.Bundles) {
        if (!pMatch(bundle)) {
            continue;
        }
        // Counts bundles that are here, too, so a plan with nothing missing can be told from one
        // that matched nothing. If three match and only one of 500 bytes is absent, Matched is 3
        // and Bytes is 500.
        ++plan.Matched;
        if (!IsPresent(bundle)) {
            plan.Bytes += bundle.Size;
            plan.Missing.push_back(bundle);
        }
    }
    return plan;
}

template <class Match>
int RemoveBundles(const Match& pMatch) {
    int removed = 0;
    for (const Manifest::Entry& bundle : sCurrent.Bundles) {
        std::error_code error;
        // A bundle whose file was not there is not counted, as remove then returns false. The
        // tables still list the deleted ones until the caller runs FindPresent.
        removed += pMatch(bundle) && fs::remove(PathOf(bundle), error);
    }
    return removed;
}

}  // namespace

std::string Packages::DownloadUrl;

// ---- The manifest

std::string Manifest::Entry::FileName() const {
    // The hash goes between stem and extension: "hall.bundle" becomes "hall_<hash>.bundle".
    // Changed contents so get a new name, and two versions can lie side by side until
    // RemoveObsolete.
    fs::path name(Name);
    return name.stem().string() + "_" + Hash + name.extension().string();
}

void Manifest::Entry::Describe(Fields& pFields) {
    pFields("name", Name);
    pFields("hash", Hash);
    pFields("size", Size);
    pFields("preload", Preload);
    pFields("groups", Groups);
    pFields("assets", Assets);
    pFields.Check(Size > 0, "has no size");
    pFields.Check(Size < int64_t{1} << 40, "is larger than any phone");  // so that sums cannot overflow
    // These make up a file's name.
    pFields.Check(!Name.empty() && fs::path(Name).filename() == Name && Name != "..", "has no plain file name");
    // HasHash compares the hash as text, so capital letters would never match.
    pFields.Check(Hash.size() == 64 && Hash.find_first_not_of("0123456789abcdef") == std::string::npos,
                  "has no SHA-256");
}

void Manifest::Describe(Fields& pFields) {
    pFields("version", Version);
    pFields("bundles", Bundles);
}

Manifest Manifest::Parse(std::string_view pText, const std::string& pFile) {
    return DataFile(pText, pFile).Root().As<Manifest>();
}

std::string Manifest::ToText() const {
    return DataFile::Of(*this).Text();
}

void UpdateInfo::Describe(Fields& pFields) {
    pFields("manifest", Manifest);
    pFields("hash", Hash);
    pFields("signature", Signature);
}

fs::path Packages::Folder() {
    return Folders::Get().Persistent / "packages";
}

bool Packages::Start() {
    std::optional<std::string> text = ReadFile(SavedManifest());
    try {
        // No saved file means an empty manifest and false. SetCurrent runs on every way out, so
        // the tables always fit sCurrent.
        SetCurrent(text ? Manifest::Parse(WithoutChecksum(*text).value_or(""), ManifestFile) : Manifest());
        return text.has_value();
    } catch (const DataError& error) {
        Log::Error(error.what());
        SetCurrent({});
        return false;
    }
}

const Manifest& Packages::Current() {
    return sCurrent;
}

// Changes only what is in memory; SaveCurrent has to be called for the next Start to find it.
void Packages::SetCurrent(Manifest pManifest) {
    sCurrent = std::move(pManifest);
    FindPresent();
}

bool Packages::SaveCurrent() {
    return WriteFile(SavedManifest(), WithChecksum(sCurrent.ToText()));
}

fs::path Packages::SavedManifest() {
    return Folder() / ManifestFile;
}

void Packages::FindPresent() {
    sPresent.clear();
    sAddresses.clear();
    for (const Manifest::Entry& entry : sCurrent.Bundles) {
        if (!IsPresent(entry)) {
            continue;
        }
        std::optional<Bundle> bundle = Bundle::Open(PathOf(entry));
        if (!bundle) {
            Refuse(PathOf(entry));
            continue;
        }
        for (const auto& [address, place] : bundle->Entries()) {
            if (!address.starts_with('@')) {  // the way to what ships
                // The bundle is appended after this loop, so the present size is the index it will
                // have. When two bundles have the same address, the later one in the manifest
                // wins.
                sAddresses[address] = sPresent.size();
            }
        }
        sPresent.push_back(std::move(*bundle));
    }
}

Task<> Packages::Verify(const Manifest& pManifest) {
    std::vector<Manifest::Entry> present;
    std::ranges::copy_if(pManifest.Bundles, std::back_inserter(present), IsPresent);
    auto check = [present] {
        // Not a vector of bool, whose neighbours share a byte that several threads would write at
        // once.
        std::vector<char> right(present.size());
        ParallelFor(static_cast<int>(present.size()), 4, [&](int i) {
            const auto at = static_cast<size_t>(i);
            right[at] = HasHash(PathOf(present[at]), present[at].Hash);
        });
        return right;
    };
    const std::vector<char> right = co_await OnWorker(check);
    for (size_t i = 0; i < present.size(); ++i) {
        // Frames may have passed since the list was made. A file that has gone meanwhile needs no
        // refusal.
        if (!right[i] && IsPresent(present[i])) {
            Refuse(PathOf(present[i]));
        }
    }
    if (std::ranges::find(right, 0) != right.end()) {
        FindPresent();
    }
}

// ---- The server

Task<Fetched<UpdateInfo>> Packages::FetchUpdateInfo(double pTimeout) {
    HttpRequest request = {.Url = DownloadUrl + "/updateinfo.json", .Timeout = pTimeout};
    HttpResponse response = co_await Http::Send(std::move(request));
    if (!response.Succeeded()) {
        co_return Fetched<UpdateInfo>{{}, response.Error};
    }
    try {
        co_return Fetched<UpdateInfo>{DataFile(response.Body, "updateinfo.json").Root().As<UpdateInfo>(), {}};
    } catch (const DataError& error) {
        co_return Fetched<UpdateInfo>{{}, error.what()};
    }
}

// The information is taken by value, as it is still needed after the wait, when the caller's may
// be gone.
Task<Fetched<Manifest>> Packages::FetchManifest(UpdateInfo pInfo, double pTimeout) {
    HttpRequest request = {.Url = DownloadUrl + "/" + pInfo.Manifest, .Timeout = pTimeout};
    HttpResponse response = co_await Http::Send(std::move(request));
    if (!response.Succeeded()) {
        co_return Fetched<Manifest>{{}, response.Error};
    }
    // The hash is checked on the text as it came, before anything in it is parsed.
    if (Sha256(response.Body) != pInfo.Hash) {
        co_return Fetched<Manifest>{{}, pInfo.Manifest + " is not what the update information promises"};
    }
    try {
        co_return Fetched<Manifest>{Manifest::Parse(response.Body, pInfo.Manifest), {}};
    } catch (const DataError& error) {
        co_return Fetched<Manifest>{{}, error.what()};
    }
}

DownloadPlan Packages::PlanPreload(const Manifest& pManifest) {
    return Plan(pManifest, [](const Manifest::Entry& pBundle) { return pBundle.Preload; });
}

DownloadPlan Packages::PlanGroups(const Manifest& pManifest, std::span<const std::string> pGroups) {
    return Plan(pManifest, [=](const Manifest::Entry& pBundle) { return Overlap(pBundle.Groups, pGroups); });
}

DownloadPlan Packages::PlanAssets(const Manifest& pManifest, std::span<const std::string> pAddresses) {
    return Plan(pManifest, [=](const Manifest::Entry& pBundle) { return Overlap(pBundle.Assets, pAddresses); });
}

std::shared_ptr<Download> Packages::Begin(const DownloadPlan& pPlan, double pTimeout) {
    auto download = std::make_shared<Download>();
    // Set before the task is made, since Progress divides by it.
    download->mTotal = pPlan.Bytes;
    download->mTask = download->Run(pPlan.Missing, pTimeout);
    return download;
}

int64_t Download::Bytes() const {
    // Whole bundles plus what has come of the current one: with 300 finished and 50 arrived it is
    // 350, which is 0.35 of a total of 1000.
    return mFinished + (mCurrent ? mCurrent->Done.load() : 0);
}

float Download::Progress() const {
    // More may arrive than the manifest says, hence the upper bound. With nothing to fetch it is 0
    // until the task is done, then 1.
    return mTotal > 0 ? std::min(static_cast<float>(Bytes()) / static_cast<float>(mTotal), 1.0f) : Done() ? 1.0f : 0.0f;
}

Task<> Download::Run(std::vector<Manifest::Entry> pBundles, double pTimeout) {
    for (const Manifest::Entry& bundle : pBundles) {
        mCurrent = std::make_shared<HttpProgress>();
        try {
            mError = co_await Fetch(bundle, pTimeout);
        } catch (const std::exception& error) {  // there may be no memory for it
            mError = error.what();
        }
        mCurrent = nullptr;
        // The first error ends the download; bundles that came before it stay and are not in the
        // next plan.
        if (!mError.empty()) {
            break;
        }
        mFinished += bundle.Size;
    }
    // Also after an error, so that the bundles that did arrive can be used. Those of a manifest
    // that is not yet current are found by SetCurrent.
    Packages::FindPresent();
}

Task<std::string> Download::Fetch(const Manifest::Entry& pBundle, double pTimeout) {
    fs::path file = PathOf(pBundle);
    // Two downloads may want the same bundle at once.
    static int sLast = 0;
    fs::path arriving = file;
    // Each attempt has a name of its own, such as "hall_<hash>.bundle.7.part", so that two do not
    // write to one file.
    arriving += "." + std::to_string(++sLast) + ".part";
    constexpr size_t More = 1 << 20;  // so that a file arrives whose size the manifest has wrong, and is refused
    HttpRequest request = {.Url = Packages::DownloadUrl + "/" + pBundle.FileName(),
                           .MostBytes = static_cast<size_t>(pBundle.Size) + More,
                           .SaveTo = arriving,
                           .Progress = mCurrent};
    if (pTimeout > 0) {
        // Bounds the time without data, not the whole transfer. With 0 the request keeps its own
        // default.
        request.MostSilence = pTimeout;  // a large file may take as long as it likes
    }
    HttpResponse response = co_await Http::Send(std::move(request));
    std::string error = response.Error;
    if (response.Succeeded()) {
        auto check = [arriving, hash = pBundle.Hash, size = pBundle.Size] {
            const bool isAsPublished = HasHash(arriving, hash);
            // The hash comes first because it tells the two failures apart: with a wrong one the
            // transfer is to blame, with a right one the published file is, and fetching it again
            // would bring the same bytes.
            return std::pair(isAsPublished, isAsPublished && HasSize(arriving, size) && CanBeUnpacked(arriving));
        };
        const auto [isAsPublished, right] = co_await OnWorker(check);
        mIsUseless = isAsPublished && !right;
        std::error_code failure;
        if (right) {
            // Only a checked file gets the final name, so IsPresent never takes a half-written one
            // for a bundle.
            fs::rename(arriving, file, failure);
        }
        error = !right    ? pBundle.Name + (mIsUseless ? " was published damaged" : " arrived damaged")
                : failure ? failure.message()
                          : "";
    }
    std::error_code ignored;
    // Clears up after every failure. After the renaming there is nothing left to remove, and that
    // error is ignored.
    fs::remove(arriving, ignored);
    co_return error;
}

// ---- What is here

bool Packages::HasGroup(std::string_view pGroup) {
    return std::any_of(sCurrent.Bundles.begin(), sCurrent.Bundles.end(), [pGroup](const Manifest::Entry& pBundle) {
        return std::find(pBundle.Groups.begin(), pBundle.Groups.end(), pGroup) != pBundle.Groups.end();
    });
}

int Packages::RemoveGroups(std::span<const std::string> pGroups) {
    // Another group is in use when all its bundles are here. A bundle shared by "a" and "b"
    // survives the removal of "a" if "b" is complete, and goes if "b" lacks a bundle. The answer
    // holds while files are being deleted, since no bundle of a group in use is among them.
    const auto isInUse = [=](const std::string& pGroup) {
        return std::find(pGroups.begin(), pGroups.end(), pGroup) == pGroups.end() &&
               PlanGroups(sCurrent, std::span(&pGroup, 1)).Missing.empty();
    };
    int removed = RemoveBundles([&](const Manifest::Entry& pBundle) {
        return Overlap(pBundle.Groups, pGroups) && std::none_of(pBundle.Groups.begin(), pBundle.Groups.end(), isInUse);
    });
    FindPresent();
    return removed;
}

int Packages::RemoveAssets(std::span<const std::string> pAddresses) {
    // A bundle goes as a whole, so its other assets go with it.
    int removed = RemoveBundles([=](const Manifest::Entry& pBundle) { return Overlap(pBundle.Assets, pAddresses); });
    FindPresent();
    return removed;
}

Task<> Packages::RemoveObsolete() {
    if (sCurrent.Bundles.empty()) {
        Log::Warning("======> assetPacks 覆盖安装过期AB清理跳过，当前 assetpacks 清单为空");
        co_return;  // nobody knows yet what is wanted
    }
    // The saved manifest lies in the same folder and must stay. Everything else not named by the
    // current manifest goes, older versions and leftover ".part" files included.
    std::set<std::string> wanted = {ManifestFile};
    for (const Manifest::Entry& bundle : sCurrent.Bundles) {
        wanted.insert(bundle.FileName());
    }
    std::vector<fs::path> obsolete;
    std::error_code error;
    for (const fs::directory_entry& file : fs::directory_iterator(Folder(), error)) {
        if (!wanted.contains(file.path().filename().string())) {
            // Collected first and deleted later, because it is unspecified whether an iterator
            // sees changes made to its directory meanwhile.
            obsolete.push_back(file.path());
        }
    }
    // Before the first download there is no folder, which is no error.
    if (error && error != std::errc::no_such_file_or_directory) {
        Log::Error("======> assetPacks 覆盖安装过期AB扫描失败，root = " + Folder().string() +
                   ", exception = " + error.message());
    }
    if (obsolete.empty()) {
        co_return;
    }
    constexpr size_t EachFrame = 5;
    Log::Info("======> assetPacks 覆盖安装过期AB清理开始，过期文件数量 = " + std::to_string(obsolete.size()) +
              ", 每帧删除数量 = " + std::to_string(EachFrame));
    size_t failed = 0;
    for (size_t i = 0; i < obsolete.size(); ++i) {
        if (!fs::remove(obsolete[i], error)) {
            ++failed;
            Log::Error("======> assetPacks 覆盖安装删除过期AB失败，file = " + obsolete[i].string() +
                       ", exception = " + error.message());
        }
        // Waits after the fifth, tenth and so on: 12 files take batches of 5, 5 and 2.
        if (i % EachFrame == EachFrame - 1) {
            co_await NextFrame();
        }
    }
    Log::Info("======> assetPacks 覆盖安装过期AB清理结束，删除数量 = " + std::to_string(obsolete.size() - failed) +
              ", 失败数量 = " + std::to_string(failed));
}

bool Packages::Has(std::string_view pAddress) {
    return sAddresses.contains(pAddress);
}

std::optional<std::string> Packages::Read(std::string_view pAddress) {
    const auto found = sAddresses.find(pAddress);
    if (found == sAddresses.end()) {
        return std::nullopt;
    }
    const Bundle& bundle = sPresent[found->second];
    std::optional<std::string> bytes = bundle.Read(pAddress);
    if (!bytes) {
        Refuse(bundle.File());
        // Must come after Refuse, or the bundle would be found again. It clears sPresent, so the
        // reference above is not to be used from here on. LoadAsset then turns to the shipped
        // file.
        FindPresent();
    }
    return bytes;
}

}  // namespace Engine
