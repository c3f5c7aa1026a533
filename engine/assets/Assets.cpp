/*
 * Turns addresses into loaded assets, at once or spread over frames. Find gives one shared request
 * per class and address and queues a new one by priority; Request also lets a worker read the
 * shipped file ahead, and Update completes queued requests within the Scheduler's limits. The map
 * and the queue hold requests weakly, so those who asked must keep them alive. A load takes its
 * bytes from a package if one has the address, else from the shipped files.
 */
#include "engine/assets/Assets.h"

#include "engine/assets/Packages.h"
#include "engine/async/Wait.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <deque>
#include <map>

namespace Engine {
namespace {

std::map<std::pair<std::type_index, std::string>, std::weak_ptr<AssetRequest>> sRequests;
// Requests by priority. Weak: nobody waits for what has been let go.
std::deque<std::weak_ptr<AssetRequest>> sQueue;

std::filesystem::path ShippedFile(std::string_view pAddress) {
    return JoinInside(Folders::Get().Data, pAddress.substr(pAddress.starts_with('@') ? 1 : 0)).value_or("");
}

}  // namespace

Assets::Limits Assets::Scheduler;

// An address with "@" needs no case of its own: Packages::FindPresent enters none, so the package
// gives nothing and the shipped file is read.
std::optional<std::string> LoadAsset(std::string_view pAddress) {
    std::optional<std::string> bytes = Packages::Read(pAddress);
    return bytes ? bytes : ReadFile(ShippedFile(pAddress));
}

std::string Asset::Name() const {
    return std::filesystem::path(mAddress).stem().string();
}

std::shared_ptr<RawAsset> RawAsset::Read(std::string pBytes, const std::string&) {
    auto asset = std::make_shared<RawAsset>();
    asset->Bytes = std::move(pBytes);
    return asset;
}

void AssetRequest::Complete() {
    if (!mDone) {
        // A handler of Completed may let go of the last handle, so this one keeps the request
        // until the call is over. Load sets mDone first, so calling Complete again from a handler
        // does nothing.
        auto alive = shared_from_this();
        Assets::Load(*this);
        Completed(*this);
    }
}

Wait Loaded(std::shared_ptr<AssetRequest> pRequest) {
    return Wait([pRequest] { return pRequest->Done(); }, {}, [pRequest] { pRequest->Complete(); });
}

std::shared_ptr<AssetRequest> Assets::Request(std::string_view pAddress, const AssetClass& pClass, int pPriority) {
    std::shared_ptr<AssetRequest> request = Find(pAddress, pClass, pPriority);
    if (!request->Done() && !request->mFile) {
        request->mFile = std::make_shared<std::optional<std::string>>();
        // The job shares the slot and has its own copy of the path, so it touches nothing of the
        // request itself.
        request->mReading = Job([bytes = request->mFile, file = ShippedFile(pAddress)] { *bytes = ReadFile(file); });
    }
    return request;
}

std::shared_ptr<AssetRequest> Assets::Find(std::string_view pAddress, const AssetClass& pClass, int pPriority) {
    auto& known = sRequests[{pClass.Type, std::string(pAddress)}];
    std::shared_ptr<AssetRequest> request = known.lock();
    // One that gave nothing is not shared: the asset may have come meanwhile.
    if (request && (!request->Done() || request->Succeeded())) {
        // A shared request keeps the priority it was first given.
        return request;
    }
    request = std::make_shared<AssetRequest>();
    request->mAddress = pAddress;
    request->mClass = &pClass;
    request->mPriority = pPriority;
    known = request;
    // The place is before the first live request of lower priority: a 3 added to 5, 3, 1 lands
    // before the 1, so equal ones keep their order.
    auto place = std::find_if(sQueue.begin(), sQueue.end(), [pPriority](const auto& pQueued) {
        auto queued = pQueued.lock();
        return queued && queued->mPriority < pPriority;
    });
    sQueue.insert(place, request);
    return request;
}

void Assets::Load(AssetRequest& pRequest) {
    pRequest.mDone = true;
    try {
        std::optional<std::string> bytes;
        // Asked only now, because a package may have come since the worker began; its bytes then
        // win over the shipped ones.
        if (pRequest.mFile && !Packages::Has(pRequest.mAddress)) {
            pRequest.mReading.Complete();
            bytes = std::move(*pRequest.mFile);
        }
        bytes = bytes ? std::move(bytes) : LoadAsset(pRequest.mAddress);
        if (!bytes) {
            throw std::runtime_error("There is no asset " + pRequest.mAddress);
        }
        pRequest.mAsset = pRequest.mClass->Read(std::move(*bytes), pRequest.mAddress);
        pRequest.mAsset->mAddress = pRequest.mAddress;
    } catch (const std::exception& error) {
        pRequest.mError = error.what();
        Log::Error(pRequest.mError);
    }
}

bool Assets::Exists(std::string_view pAddress) {
    std::error_code error;
    return Packages::Has(pAddress) || std::filesystem::is_regular_file(ShippedFile(pAddress), error);
}

std::filesystem::path Assets::LocalFile(std::string_view pAddress) {
    if (!Exists(pAddress)) {
        return {};
    }
    if (!Packages::Has(pAddress)) {
        return ShippedFile(pAddress);
    }
    std::optional<std::filesystem::path> file = JoinInside(Folders::Get().Temporary / "assets", pAddress);
    std::optional<std::string> bytes = Packages::Read(pAddress);
    return file && bytes && WriteFile(*file, *bytes) ? *file : std::filesystem::path();
}

void Assets::Update() {
    if (sQueue.empty()) {
        return;
    }
    double end = Clock::RealTime() + Scheduler.TimeSlice;
    for (int count = 0; !sQueue.empty();) {
        std::shared_ptr<AssetRequest> request = sQueue.front().lock();
        if (request && !request->Done()) {
            // Only live, unfinished requests count. The time slice is not asked while count is 0,
            // so a slow frame still loads one.
            if ((Scheduler.MaxRequests > 0 && count >= Scheduler.MaxRequests) ||
                (Scheduler.Slicing && count > 0 && Clock::RealTime() >= end)) {
                return;
            }
            ++count;
        }
        // It leaves the queue before it completes, because a handler may request more and put that
        // in front.
        sQueue.pop_front();
        if (request) {
            request->Complete();
        }
    }
    // Reached only when the queue has been emptied, so entries of dropped requests may stay for
    // some frames.
    std::erase_if(sRequests, [](const auto& pKnown) { return pKnown.second.expired(); });
}

void Assets::CompleteAll() {
    // Without limits Update runs until the queue is empty, including what handlers request
    // meanwhile.
    Limits limits = std::exchange(Scheduler, {0, 0, false});
    Update();
    Scheduler = limits;
}

}  // namespace Engine
