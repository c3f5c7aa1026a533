#pragma once

#include "framework/core/Singleton.h"
#include "platform/StoreService.h"

#include <functional>
#include <map>
#include <set>

namespace Veyra::Store {

enum class IAPState { None, Initializing, InitFail, Initialized };

struct ProductData {
    std::string Id;     ///< that of the store
    std::string Price;  ///< as the player reads it
    std::string CurrencyCode;
    double PriceValue = 0;
    std::string PriceValueString() const;
};

/// What has been paid and not been confirmed yet, as scripts see it.
struct PendingOrderInfo {
    std::string OrderId;
    std::string TransactionId;
    std::string ProductId;
    std::string Receipt;
    std::string JwsRepresentation;
    std::string AppAccountToken;
    int Quantity = 1;
};

/// Sells what the phone's store has. It gives nobody anything: a paid order goes to the scripts (Global_ShopBuySuccess),
/// which have the game's server verify it, give the player what he has bought, and confirm it. Until then the store
/// reports it again after each start.
class IAPManager : public ZelFramework::Utility::Singleton<IAPManager>, private Tolvar::StoreService::Listener {
public:
    /// Whether the game can hear of paid orders. Until then they wait in IAPList().
    static inline std::function<bool()> IsGameReady;

    /// Connects to the store; may be called again after that has failed.
    void OnInit();
    IAPState State() const { return mState; }

    /// A product by the catalogue's name or that of the store; null for what it does not know.
    const ProductData* GetProductInfo(const std::string& pId) const;
    /// True when the store has been asked. The token is for stores that keep one with the order.
    bool PurchaseClicked(const std::string& pProductId, const std::string& pAppAccountToken);

    std::vector<PendingOrderInfo> IAPList() const;
    /// Tells the scripts once more of the first one.
    void OnCheckStuckOrder(const std::string& pProductId);
    /// True when the store knows it, or has been told. One that it refuses can be confirmed again.
    bool OnConfirmPendingPurchase(const std::string& pOrderId);

    // A token tells the game's server what was bought: a UUID that holds the number in the shop's table.
    std::string OnCreateAppAccountToken(int pShopConfigId) const;
    /// 0 for one that was not made here.
    static int OnParseAppAccountToken(const std::string& pToken);

private:
    struct Pending {
        PendingOrderInfo Info;
        Tolvar::StoreOrder Order;
        bool IsConfirming = false;
    };

    Engine::Task<> Initialize();
    void FetchCatalogue();
    void OnStoreDisconnected(const std::string& pMessage) override;
    void OnProductsFetched(const std::vector<Tolvar::StoreProduct>& pProducts) override;
    void OnProductsFetchFailed(const std::vector<Tolvar::ProductDefinition>& pMissing,
                               const std::string& pReason) override;
    void OnPurchasesFetchFailed(Tolvar::PurchasesFetchFailure pReason, const std::string& pMessage) override;
    void OnPurchasePending(const Tolvar::StoreOrder& pOrder) override;
    void OnPurchaseFailed(const Tolvar::StoreOrder& pOrder, Tolvar::PurchaseFailure pReason,
                          const std::string& pDetails) override;
    void OnPurchaseConfirmed(const Tolvar::StoreOrder& pOrder,
                             std::optional<Tolvar::PurchaseFailure> pFailure) override;

    Pending* Find(const std::string& pOrderId);
    void Remove(const std::string& pOrderId);
    static void Publish(const PendingOrderInfo& pInfo);
    void LogVerification(const PendingOrderInfo& pInfo) const;
    template <class... Arguments>
    void Debug(std::string_view pText, const Arguments&... pArguments) const;

    IAPState mState = IAPState::None;
    bool mIsOpen = false;                          // the store has been asked to connect
    std::map<std::string, ProductData> mProducts;  // each by both names
    std::vector<Pending> mPendingOrders;
    std::set<std::string> mConfirmedOrderIds;
    std::string mRecoveryProductId;  // whose unfinished order is fetched again
    bool mEnableDebugLog = false;
    Engine::Routines mRoutines;
};

}  // namespace Veyra::Store
