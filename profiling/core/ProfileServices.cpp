/*
 * Holds services by their contract type and makes them from assets. ActivateFromPlan walks the
 * plan's selections, asks each usable asset for its contract and a new service, and files the pair
 * through AddService. An asset names its types as text, and CreateService turns down an
 * implementation that is unknown, abstract or no IProfileService.
 */
#include "profiling/core/ProfileServices.h"

#include "engine/core/Strings.h"
#include "framework/util/Format.h"

#include <algorithm>

namespace GamePerformanceProfiling {
using ZelFramework::Format;

ProfileServiceProvider& ProfileServiceProvider::AddService(const ProfileType& pContract,
                                                           std::shared_ptr<IProfileService> pService) {
    if (!pService) {
        throw std::invalid_argument("service");
    }
    // The key is the address of the ProfileType, so a contract must be the same object each time
    // and has to outlive the provider.
    mServices.Set(&pContract, std::move(pService));
    return *this;
}

// Either form of the name will do, but it has to match exactly. ProfileRunner checks the required
// services of a plugin with this.
bool ProfileServiceProvider::ContainsServiceTypeName(std::string_view pName) const {
    return std::ranges::any_of(mServices, [&](const auto& pEntry) {
        return pEntry.first->FullName == pName || pEntry.first->QualifiedName() == pName;
    });
}

// Stops with an exception at the first asset that can't be activated. Services added before it
// stay, and later selections are not reached.
void ProfileServiceProvider::ActivateFromPlan(const ProfilePlan& pPlan) {
    for (const ProfileServiceSelection& selection : pPlan.services) {
        if (!selection.enabled || !selection.serviceAsset) {
            continue;
        }
        const ProfileType* contract = selection.serviceAsset->ContractType();
        if (!contract) {
            throw std::logic_error(Format("Service '{0}' has no resolvable contract type.", selection.serviceId));
        }
        AddService(*contract, selection.serviceAsset->CreateService());
    }
}

std::shared_ptr<IProfileService> ProfileServiceAsset::CreateService() const {
    const ProfileType* type = ImplementationType();
    if (!type) {
        throw std::logic_error(Format("Cannot create service '{0}': implementation type '{1}' was not found.",
                                      serviceId, implementationTypeName));
    }
    // Create is not called for an abstract type, and the cast gives null for an object that is no
    // service, so both cases end in the same exception.
    auto service = type->IsAbstract() ? nullptr : std::dynamic_pointer_cast<IProfileService>(type->Create());
    if (!service) {
        throw std::logic_error(
            Format("Cannot create service '{0}' from type '{1}'.", serviceId, implementationTypeName));
    }
    return service;
}

std::shared_ptr<ProfileServiceAsset> ProfileServiceAsset::Create(const std::string& pServiceId,
                                                                 const std::string& pDisplayName,
                                                                 const ProfileType& pContract,
                                                                 const ProfileType& pImplementation, bool pAutoEnable) {
    if (Engine::Trimmed(pServiceId).empty()) {
        throw std::invalid_argument("Service id is required.");
    }
    auto asset = std::make_shared<ProfileServiceAsset>();
    asset->serviceId = pServiceId;
    asset->displayName = pDisplayName;
    // The asset keeps qualified names instead of pointers to the types, so it consists of plain
    // values.
    asset->contractTypeName = pContract.QualifiedName();
    asset->implementationTypeName = pImplementation.QualifiedName();
    asset->autoEnable = pAutoEnable;
    return asset;
}

}  // namespace GamePerformanceProfiling
