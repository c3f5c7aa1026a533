#pragma once

#include "engine/async/Task.h"
#include "platform/PhoneService.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {
class Fields;
}

namespace Tolvar {

/// Why a purchase, or its confirmation, has failed.
enum class PurchaseFailure {
    PurchasingUnavailable,
    ExistingPurchasePending,
    ProductUnavailable,
    SignatureInvalid,
    UserCancelled,
    PaymentDeclined,
    DuplicateTransaction,
    ValidationFailure,
    StoreNotConnected,
    PurchaseMissing,
    Unknown,
    UserNotAuthenticated,
    NotSupported,
    OrderCancelled,
    OrderStateChanged
};
/// Why the store does not tell which purchases are unfinished.
enum class PurchasesFetchFailure {
    PurchasingUnavailable,
    StoreNotConnected,
    Unknown,
    NotSupported,
    UserNotAuthenticated
};

/// What the game wants to sell: by its own name and by that of the store.
struct ProductDefinition {
    std::string Id, StoreSpecificId, Type;
};
/// What the store says of it.
struct StoreProduct {
    ProductDefinition Definition;
    std::string Price;  ///< as players read it
    std::string CurrencyCode;
    double PriceValue = 0;
};
struct StoreOrder {
    std::string ProductId;  ///< of the store; empty when it does not know it any more
    int Quantity = 1;
    std::string TransactionId, Receipt;
    std::string JwsRepresentation, AppAccountToken;  ///< only of some stores
    void Describe(Engine::Fields& pFields);
};

/// The phone's store. What has been paid stays with it, and is told again after each start, until it is confirmed.
class StoreService : public PhoneService<StoreService> {
public:
    /// Hears how it goes, on the main thread.
    class Listener {
    public:
        virtual ~Listener() = default;
        virtual void OnStoreDisconnected(const std::string& pMessage) = 0;
        virtual void OnProductsFetched(const std::vector<StoreProduct>& pProducts) = 0;
        virtual void OnProductsFetchFailed(const std::vector<ProductDefinition>& pMissing,
                                           const std::string& pReason) = 0;
        virtual void OnPurchasesFetchFailed(PurchasesFetchFailure pReason, const std::string& pMessage) = 0;
        virtual void OnPurchasePending(const StoreOrder& pOrder) = 0;
        virtual void OnPurchaseFailed(const StoreOrder& pOrder, PurchaseFailure pReason,
                                      const std::string& pDetails) = 0;
        virtual void OnPurchaseConfirmed(const StoreOrder& pOrder, std::optional<PurchaseFailure> pFailure) = 0;
    };

    /// What ships with the game.
    virtual std::vector<ProductDefinition> Catalogue() = 0;
    /// Throws when there is no store. From then on only this listener hears of it.
    virtual Engine::Task<> Connect(Listener& pListener) = 0;
    virtual void FetchProducts(std::vector<ProductDefinition> pProducts) = 0;
    /// Tells the listener of each purchase that is not finished, as a pending one.
    virtual void FetchPurchases() = 0;
    virtual void Purchase(const std::string& pStoreSpecificId) = 0;
    /// Answers later.
    virtual void ConfirmPurchase(const StoreOrder& pOrder) = 0;
    /// False where the store has no such thing.
    virtual bool SetAppAccountToken(const std::string& pToken) = 0;

    static std::unique_ptr<StoreService> StandIn();
};

}  // namespace Tolvar
