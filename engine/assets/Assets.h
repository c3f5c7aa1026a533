#pragma once

#include "engine/async/Jobs.h"
#include "engine/core/Data.h"
#include "engine/core/Log.h"
#include "engine/core/Signal.h"

#include <filesystem>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeindex>

namespace Engine {

class Wait;

/// The bytes stored under an address, which is a path such as "templates/hall.json": those of a downloaded package that
/// has it, else those that ship with the game, and only the latter for an address that begins with "@". Nothing when
/// there are none.
std::optional<std::string> LoadAsset(std::string_view pAddress);

/// Something made from such bytes, loaded once and shared by all who hold it: a texture, a clip, a template. Its class
/// says how, and throws std::runtime_error when the bytes do not fit. It takes them by value if it keeps them:
///
///     static std::shared_ptr<Texture> Read(const std::string& pBytes, const std::string& pAddress);
class Asset {
public:
    virtual ~Asset() = default;
    const std::string& Address() const { return mAddress; }
    /// The file's name without its extension.
    std::string Name() const;

private:
    friend class Assets;
    std::string mAddress;
};

/// A class of assets, for code that is no template.
struct AssetClass {
    std::type_index Type;
    std::shared_ptr<Asset> (*Read)(std::string pBytes, const std::string& pAddress);
    bool (*Includes)(const Asset& pAsset);

    template <class T>
    static const AssetClass& Of() {
        static const AssetClass sClass = {
            typeid(T),
            [](std::string pBytes, const std::string& pAddress) -> std::shared_ptr<Asset> {
                return T::Read(std::move(pBytes), pAddress);
            },
            [](const Asset& pAsset) { return dynamic_cast<const T*>(&pAsset) != nullptr; }};
        return sClass;
    }
};

/// Plain bytes or a text.
struct RawAsset : Asset {
    std::string Bytes;
    static std::shared_ptr<RawAsset> Read(std::string pBytes, const std::string& pAddress);
};

/// A load that happens in one of the next frames; a worker reads the file until then. All who ask for the same asset
/// share one request, and it is forgotten when the last of them lets go.
class AssetRequest : public std::enable_shared_from_this<AssetRequest> {
public:
    const std::string& Address() const { return mAddress; }
    bool Done() const { return mDone; }
    bool Succeeded() const { return mAsset != nullptr; }
    const std::string& Error() const { return mError; }
    /// Null until it is done, and for an asset of another class. Who holds the asset holds the request, too.
    template <class T>
    std::shared_ptr<T> Get() {
        T* asset = dynamic_cast<T*>(mAsset.get());
        return asset ? std::shared_ptr<T>(shared_from_this(), asset) : nullptr;
    }

    /// Told once, when it is done.
    Signal<AssetRequest&> Completed;
    /// Loads now.
    void Complete();

private:
    friend class Assets;

    std::string mAddress;
    const AssetClass* mClass = nullptr;
    int mPriority = 0;
    Job mReading;
    std::shared_ptr<std::optional<std::string>> mFile;  ///< what it reads; null when nobody does
    bool mDone = false;
    std::shared_ptr<Asset> mAsset;
    std::string mError;
};

/// Lets a task wait until the request is done.
Wait Loaded(std::shared_ptr<AssetRequest> pRequest);

class Assets {
public:
    /// Null, with the reason in the log, when there is none that fits.
    template <class T>
    static std::shared_ptr<T> Load(std::string_view pAddress) {
        auto request = Find(pAddress, AssetClass::Of<T>(), HighestPriority);
        request->Complete();
        return request->template Get<T>();
    }
    static constexpr int HighestPriority = std::numeric_limits<int>::max();
    /// Higher priorities load first, equal ones in the order of their requests.
    template <class T>
    static std::shared_ptr<AssetRequest> Request(std::string_view pAddress, int pPriority = HighestPriority) {
        return Request(pAddress, AssetClass::Of<T>(), pPriority);
    }
    static std::shared_ptr<AssetRequest> Request(std::string_view pAddress, const AssetClass& pClass,
                                                 int pPriority = HighestPriority);

    static bool Exists(std::string_view pAddress);
    /// A file with the asset's bytes, for what reads files itself. Empty when there is none.
    static std::filesystem::path LocalFile(std::string_view pAddress);

    /// How much the requests may do in a frame.
    struct Limits {
        int MaxRequests = 0;      ///< 0 for any number
        double TimeSlice = 0.01;  ///< seconds after which no further one begins
        bool Slicing = true;      ///< whether the time slice counts
    };
    static Limits Scheduler;
    /// Loads what has been requested, within the limits. Part of every frame.
    static void Update();
    static void CompleteAll();

private:
    friend class AssetRequest;
    static std::shared_ptr<AssetRequest> Find(std::string_view pAddress, const AssetClass& pClass, int pPriority);
    static void Load(AssetRequest& pRequest);
};

/// An asset in a data file is its address, "" for none. What cannot be loaded is left out; the log tells which and why.
template <std::derived_from<Asset> T>
void ReadValue(const DataNode& pNode, std::shared_ptr<T>& pValue) {
    auto address = pNode.As<std::string>();
    pValue = address.empty() ? nullptr : Assets::Load<T>(address);
    if (!address.empty() && !pValue) {
        Log::Error(pNode.Where() + " is left out");
    }
}

}  // namespace Engine
