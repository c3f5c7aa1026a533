#pragma once

#include "framework/OrderedMap.h"
#include "profiling/core/ProfileSettings.h"

namespace GamePerformanceProfiling {

/// What the game offers to modules that cannot measure something by themselves.
struct IProfileService : ProfileObject {};
/// Services that are sources of data.
struct IProfileProvider : IProfileService {};

/// One service for each contract, the last that came. Filled before a runner starts.
class ProfileServiceProvider {
public:
    template <std::derived_from<IProfileService> T>
    ProfileServiceProvider& AddService(std::shared_ptr<T> pService) {
        return AddService(ProfileType::Of<T>(), std::move(pService));
    }
    ProfileServiceProvider& AddService(const ProfileType& pContract, std::shared_ptr<IProfileService> pService);

    /// Null when there is none; throws std::bad_cast when it doesn't keep the contract.
    template <std::derived_from<IProfileService> T>
    T* TryGetService() const {
        const std::shared_ptr<IProfileService>* service = mServices.Find(&ProfileType::Of<T>());
        return service ? &dynamic_cast<T&>(**service) : nullptr;
    }
    bool ContainsService(const ProfileType& pContract) const { return mServices.Contains(&pContract); }
    /// Looks a contract up by its full or qualified name.
    bool ContainsServiceTypeName(std::string_view pName) const;

    /// Adds those that the plan has switched on; throws at the first whose types are unknown.
    void ActivateFromPlan(const ProfilePlan& pPlan);

private:
    ZelFramework::OrderedMap<const ProfileType*, std::shared_ptr<IProfileService>> mServices;  // by contract
};

/// A service that plans can switch on, by the names of its types.
struct ProfileServiceAsset : ProfileObject {
    std::string serviceId;
    std::string displayName;
    std::string description;
    std::string contractTypeName;
    std::string implementationTypeName;
    // Only tools read these:
    bool runtimeSupported = true;
    bool autoEnable = true;
    std::vector<std::string> supportedPlatforms;
    OVERRIDE_FIELDS(serviceId, displayName, description, contractTypeName, implementationTypeName, runtimeSupported,
                    autoEnable, supportedPlatforms)

    const ProfileType* ContractType() const { return ProfileRuntimeTypeResolver::ResolveType(contractTypeName); }
    const ProfileType* ImplementationType() const {
        return ProfileRuntimeTypeResolver::ResolveType(implementationTypeName);
    }
    std::shared_ptr<IProfileService> CreateService() const;

    static std::shared_ptr<ProfileServiceAsset> Create(const std::string& pServiceId, const std::string& pDisplayName,
                                                       const ProfileType& pContract, const ProfileType& pImplementation,
                                                       bool pAutoEnable = true);
};

}  // namespace GamePerformanceProfiling
