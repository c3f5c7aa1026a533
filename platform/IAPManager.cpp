/*
 * Takes purchases from the store's first connection to the confirmed order. OnInit connects,
 * fetches the catalogue's products and then the unfinished purchases; the store answers through
 * the listener methods, which move mState along. A paid order enters mPendingOrders, is published
 * as an event and stays there until OnConfirmPendingPurchase has been called for it and the store
 * has answered in OnPurchaseConfirmed. Orders are told apart by a key that also works without a
 * transaction number, and the keys of confirmed ones are remembered while the process runs, so
 * that a late repeat is not published again.
 */
#include "platform/IAPManager.h"

#include "engine/core/Device.h"
#include "engine/core/Digest.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"
#include "platform/DeveloperSettings.h"
#include "platform/Services.h"
#include "telemetry/tracker/WexoDeviceFingerprint.h"

#include <algorithm>
#include <charconv>

using Engine::NameOf;
using Tolvar::ProductDefinition;
using Tolvar::PurchaseFailure;
using Tolvar::Services;
using Tolvar::StoreOrder;
using Tolvar::StoreProduct;
using Tolvar::StoreService;
using ZelFramework::Format;
using ZelFramework::GlobalEvent;
using ZelFramework::HLog;
using ZelFramework::Core::ZelDriver;

namespace Veyra::Store {
namespace {

template <class... Arguments>
void Log(std::string_view pText, const Arguments&... pArguments) {
    HLog::Info("======> [IAP] {0}", Format(pText, pArguments...));
}
template <class... Arguments>
void LogError(std::string_view pText, const Arguments&... pArguments) {
    HLog::Error("======> [IAP] {0}", Format(pText, pArguments...));
}

/// The store's number of it, or what stands for it as long as there is none.
std::string KeyOf(const StoreOrder& pOrder) {
    // The same product and receipt give the same hash, so a repeated report of an order without a
    // number meets its first entry. The prefix keeps such keys apart from the store's numbers.
    if (!pOrder.TransactionId.empty()) {
        return pOrder.TransactionId;
    }
    return "receipt:" + Engine::Upper(Engine::Sha256(pOrder.ProductId + ":" + pOrder.Receipt));
}

// These are places in the finished text of 36 characters, so each one already counts the hyphens
// before it. Inserting must therefore go from left to right.
constexpr std::array<size_t, 4> Hyphens = {8, 13, 18, 23};  // in a UUID

/// A UUID without hyphens, in small letters; empty for what is none.
std::string UuidDigits(std::string pText) {
    // Both the form with hyphens and 32 bare digits are accepted. Hyphens elsewhere are erased
    // too, but then fewer than 32 digits remain and the result is empty.
    if (pText.size() == 36 && std::ranges::all_of(Hyphens, [&](size_t pPlace) { return pText[pPlace] == '-'; })) {
        std::erase(pText, '-');
    }
    pText = Engine::Lower(pText);
    return pText.size() == 32 && pText.find_first_not_of("0123456789abcdef") == std::string::npos ? pText : "";
}

// Digits 0 to 3 are the header, 4 to 11 the shop number in hexadecimal, 12 to 16 the mark and 17
// to 31 random. Creating and parsing both rely on this layout, and tokens already stored with
// orders have it as well.
constexpr size_t IdAt = 4, MarkAt = 12, RandomAt = 17;  // in the digits of a token

}  // namespace

// Without a precision, to_chars writes the shortest text that reads back as the same double, with
// a point in any locale: 4.99 gives "4.99" and 6.0 gives "6". It adds no terminating zero, so the
// returned pointer marks the end.
std::string ProductData::PriceValueString() const {
    std::array<char, 32> text;
    return {text.data(), std::to_chars(text.begin(), text.end(), PriceValue).ptr};
}

template <class... Arguments>
void IAPManager::Debug(std::string_view pText, const Arguments&... pArguments) const {
    if (mEnableDebugLog) {
        HLog::Info("======> [IAP][Debug] {0}", Format(pText, pArguments...));
    }
}

// ---- The start

void IAPManager::OnInit() {
    mEnableDebugLog = Tolvar::DeveloperSettings::OnRefreshGMDeviceStatus();
    if (mState == IAPState::Initializing || mState == IAPState::Initialized) {
        Log("已处于初始化流程，State={0}", NameOf(mState));
        return;
    }
    // A confirmation that was under way when the connection ended may get no answer. With the flag
    // left set, OnConfirmPendingPurchase would go on returning true without asking the store
    // again.
    for (Pending& pending : mPendingOrders) {
        pending.IsConfirming = false;
    }
    // The state is set before the routine starts, so that a failure reported by Initialize is not
    // overwritten. Stopping the old routines keeps an earlier attempt from interfering.
    mState = IAPState::Initializing;
    mRoutines.StopAll();
    mRoutines.Start(Initialize());
}

Engine::Task<> IAPManager::Initialize() {
    try {
        // This stays true after a failure or a disconnection; it only tells
        // OnConfirmPendingPurchase that a connection has been tried.
        mIsOpen = true;
        co_await StoreService::Get().Connect(*this);
        FetchCatalogue();
    } catch (const std::exception& error) {
        mState = IAPState::InitFail;
        LogError("商店初始化失败：{0}", error.what());
    }
}

void IAPManager::FetchCatalogue() {
    std::vector<ProductDefinition> products = StoreService::Get().Catalogue();
    // An empty catalogue ends the attempt as InitFail, from which OnInit can start again.
    // Otherwise the outcome comes through OnProductsFetched or OnProductsFetchFailed.
    if (products.empty()) {
        mState = IAPState::InitFail;
        LogError("IAPProductCatalog 中没有有效商品");
        return;
    }
    StoreService::Get().FetchProducts(std::move(products));
}

void IAPManager::OnProductsFetched(const std::vector<StoreProduct>& pProducts) {
    Debug("商品加载完成 OnProductsFetched count={0}", pProducts.size());
    // Clearing the map invalidates pointers that GetProductInfo has returned, so callers should
    // not keep them across a new fetch.
    mProducts.clear();
    for (const StoreProduct& product : pProducts) {
        const ProductDefinition& names = product.Definition;
        // Both entries carry the store's own name as Id, so PurchaseClicked can pass Id to the
        // store whichever name it was given.
        mProducts[names.Id] = mProducts[names.StoreSpecificId] = {names.StoreSpecificId, product.Price,
                                                                  product.CurrencyCode, product.PriceValue};
    }
    mState = IAPState::Initialized;
    Log("商品加载完成 OnProductsFetched ，count={0}", mProducts.size());
    // Orders left unfinished by an earlier run are asked for only now that the products are known;
    // they arrive in OnPurchasePending.
    StoreService::Get().FetchPurchases();
}

void IAPManager::OnProductsFetchFailed(const std::vector<ProductDefinition>& pMissing, const std::string& pReason) {
    Debug("商品加载失败 OnProductsFetchFailed reason={0}", pReason);
    if (mEnableDebugLog) {
        for (const ProductDefinition& missing : pMissing) {
            LogError("未返回商品，id={0}，storeSpecificId={1}", missing.Id, missing.StoreSpecificId);
        }
        LogError("商品加载失败 OnProductsFetchFailed ：{0}", pReason);
    }
    mState = IAPState::InitFail;
}

void IAPManager::OnStoreDisconnected(const std::string& pMessage) {
    Debug("商店连接断开 OnStoreDisconnected message={0}", pMessage);
    // Paid orders stay in the list. The next OnInit, which PurchaseClicked also triggers, connects
    // again.
    mState = IAPState::InitFail;
    Log("商店连接断开 OnStoreDisconnected：{0}", pMessage);
}

const ProductData* IAPManager::GetProductInfo(const std::string& pId) const {
    const auto product = mProducts.find(pId);
    return product == mProducts.end() ? nullptr : &product->second;
}

// ---- From the purchase to the paid order

bool IAPManager::PurchaseClicked(const std::string& pProductId, const std::string& pAppAccountToken) {
    // Even when this starts a new attempt the purchase is not queued: the caller gets false and
    // has to ask again once the state is Initialized.
    if (mState != IAPState::Initialized) {
        if (mState != IAPState::Initializing) {
            OnInit();
        }
        LogError("商店尚未初始化，productId={0}", pProductId);
        return false;
    }
    const ProductData* product = GetProductInfo(pProductId);
    if (!product) {
        LogError("找不到已加载商品，productId={0}", pProductId);
        return false;
    }
    // The token has to be in place before Purchase is called. A malformed one, or a store that
    // takes none, stops the purchase before any money is involved; an empty one skips this step.
    if (!pAppAccountToken.empty()) {
        if (UuidDigits(pAppAccountToken).empty()) {
            LogError("appAccountToken 不是有效 UUID，token={0}", pAppAccountToken);
            return false;
        }
        if (!StoreService::Get().SetAppAccountToken(pAppAccountToken)) {
            LogError("当前商店不支持设置 appAccountToken");
            return false;
        }
    }
    StoreService::Get().Purchase(product->Id);
    return true;
}

void IAPManager::OnPurchasePending(const StoreOrder& pOrder) {
    const std::string key = KeyOf(pOrder);
    Debug(" 支付成功 回调 OnPurchasePending orderId={0}, productId={1}", key, pOrder.ProductId);
    // Without a product, or with neither number nor receipt, there is nothing to verify or to form
    // a usable key from. The order stays unconfirmed with the store.
    if (pOrder.ProductId.empty() || (pOrder.TransactionId.empty() && pOrder.Receipt.empty())) {
        LogError("收到无法识别商品的 PendingOrder，保留订单且不确认");
        return;
    }
    // Publishing this order again could make the game grant it twice.
    if (mConfirmedOrderIds.contains(key)) {
        Remove(key);
        Debug("忽略当前进程已完成确认的重复 PendingOrder，orderId={0}", key);
        return;
    }
    const PendingOrderInfo info = {key,
                                   pOrder.TransactionId,
                                   pOrder.ProductId,
                                   pOrder.Receipt,
                                   pOrder.JwsRepresentation,
                                   pOrder.AppAccountToken,
                                   std::max(1, pOrder.Quantity)};
    LogVerification(info);
    // A repeated report refreshes the entry in place and leaves IsConfirming as it is, so a
    // confirmation under way is not sent a second time.
    if (Pending* known = Find(key)) {
        known->Info = info;
        known->Order = pOrder;
    } else {
        mPendingOrders.push_back({info, pOrder});
    }
    // The order that OnPurchaseFailed was looking for has arrived, so a later fetch failure must
    // not be reported as its failure.
    if (mRecoveryProductId == pOrder.ProductId) {
        mRecoveryProductId.clear();
    }
    // An unset IsGameReady counts as not ready. Nothing here publishes the order later by itself:
    // it waits until someone reads IAPList or calls OnCheckStuckOrder.
    if (IsGameReady && IsGameReady()) {
        Publish(info);
    } else {
        Log("缓存待处理订单，orderId={0}，productId={1}", key, pOrder.ProductId);
    }
}

/// What the game's server will be asked; the signed transaction proves the purchase and stays out of logs.
void IAPManager::LogVerification(const PendingOrderInfo& pInfo) const {
    constexpr int AppleVerifyOrderChannelId = 1001;
    // This only writes a log line, and only for orders with a signed transaction. The goodsId
    // comes out of the token and is 0 if the token has another layout.
    if (!pInfo.JwsRepresentation.empty()) {
        Debug(
            "AppAccountToken={0} POST /recharge/apple/verifyOrder {\"channelId\":{1},\"goodsId\":{2},"
            "\"signedTransactionInfo\":\"***\"}",
            pInfo.AppAccountToken, AppleVerifyOrderChannelId, OnParseAppAccountToken(pInfo.AppAccountToken));
    }
}

void IAPManager::Publish(const PendingOrderInfo& pInfo) {
    Log("发布待处理订单，orderId={0}，productId={1}", pInfo.OrderId, pInfo.ProductId);
    // Listeners get their own shared copy, which stays valid when the entry is removed from the
    // list.
    ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_ShopBuySuccess, pInfo.Receipt,
                                       std::make_shared<PendingOrderInfo>(pInfo));
}

void IAPManager::OnPurchaseFailed(const StoreOrder& pOrder, PurchaseFailure pReason, const std::string& pDetails) {
    const std::string reason = NameOf(pReason);
    Debug(" 支付失败 OnPurchaseFailed orderId={0}, productId={1}, reason={2}, details={3}", KeyOf(pOrder),
          pOrder.ProductId, reason, pDetails);
    // Any other reason is a real failure. Its event carries an info with just the product and the
    // token, so OrderId is empty there.
    if (pReason != PurchaseFailure::DuplicateTransaction && pReason != PurchaseFailure::ExistingPurchasePending) {
        Log("购买失败，reason={0}，productId={1}", reason, pOrder.ProductId);
        auto failed = std::make_shared<PendingOrderInfo>();
        failed->ProductId = pOrder.ProductId;
        failed->AppAccountToken = pOrder.AppAccountToken;
        ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_ShopBuyFail, reason, failed);
        return;
    }
    // It has been paid before: that order is what the player is waiting for.
    bool isKnown = false;
    for (const Pending& pending : mPendingOrders) {
        if (pending.Info.ProductId == pOrder.ProductId) {
            Publish(pending.Info);
            isKnown = true;
        }
    }
    if (!isKnown) {
        // The product is noted before the fetch so that the answer finds it: OnPurchasePending
        // clears it, and OnPurchasesFetchFailed turns it into a failure event.
        mRecoveryProductId = pOrder.ProductId;
        StoreService::Get().FetchPurchases();
    }
}

void IAPManager::OnPurchasesFetchFailed(Tolvar::PurchasesFetchFailure pReason, const std::string& pMessage) {
    const std::string reason = NameOf(pReason);
    Debug(" 订单拉取失败 OnPurchasesFetchFailed reason={0}, message={1}", reason, pMessage);
    Log("未完成订单拉取失败：{0}，message= {1}", reason, pMessage);
    // The exchange empties the field before publishing, so one recovery gives at most one event. A
    // failed fetch after the start has no product noted and is only logged. The event carries the
    // product as a string, whereas OnPurchaseFailed sends a PendingOrderInfo, so listeners must
    // handle both.
    if (const std::string product = std::exchange(mRecoveryProductId, {}); !product.empty()) {
        ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_ShopBuyFail, reason, product);
    }
}

// ---- Paid orders

IAPManager::Pending* IAPManager::Find(const std::string& pOrderId) {
    // The pointer leads into the vector and is good only until an entry is added or removed.
    const auto found =
        std::ranges::find(mPendingOrders, pOrderId, [](const Pending& pOne) { return pOne.Info.OrderId; });
    return found == mPendingOrders.end() ? nullptr : &*found;
}

void IAPManager::Remove(const std::string& pOrderId) {
    std::erase_if(mPendingOrders, [&](const Pending& pOne) { return pOne.Info.OrderId == pOrderId; });
}

std::vector<PendingOrderInfo> IAPManager::IAPList() const {
    std::vector<PendingOrderInfo> list;
    std::ranges::transform(mPendingOrders, std::back_inserter(list), &Pending::Info);
    return list;
}

void IAPManager::OnCheckStuckOrder(const std::string& pProductId) {
    const auto found =
        std::ranges::find(mPendingOrders, pProductId, [](const Pending& pOne) { return pOne.Info.ProductId; });
    if (found != mPendingOrders.end()) {
        Publish(found->Info);
    }
}

bool IAPManager::OnConfirmPendingPurchase(const std::string& pOrderId) {
    if (!mIsOpen || pOrderId.empty()) {
        return false;
    }
    // Confirming twice is harmless to the caller: a finished order gives true without another
    // request.
    if (mConfirmedOrderIds.contains(pOrderId)) {
        Remove(pOrderId);
        return true;
    }
    Pending* pending = Find(pOrderId);
    if (!pending) {
        Log("找不到待确认订单，orderId={0}", pOrderId);
        return false;
    }
    // The flag is set before the store is asked, so a second call during the wait returns true and
    // sends nothing. True means that the request is under way; the entry goes only when
    // OnPurchaseConfirmed reports success.
    if (std::exchange(pending->IsConfirming, true)) {
        return true;
    }
    try {
        StoreService::Get().ConfirmPurchase(pending->Order);
        return true;
    } catch (const std::exception& error) {
        // The entry is looked up again because the list may have changed during the call, which
        // would leave the old pointer dangling. Clearing the flag allows another try.
        if (Pending* still = Find(pOrderId)) {
            still->IsConfirming = false;
        }
        LogError("提交订单确认请求异常，orderId={0}，message={1}", pOrderId, error.what());
        return false;
    }
}

void IAPManager::OnPurchaseConfirmed(const StoreOrder& pOrder, std::optional<PurchaseFailure> pFailure) {
    const std::string key = KeyOf(pOrder);
    Debug("OnPurchaseConfirmed orderId={0}, isFailedOrder={1}", key, pFailure.has_value());
    Pending* pending = Find(pOrder.TransactionId);
    if (!pending) {
        // An order stored without a number may come back with one. If it was kept under
        // "receipt:…" and now has the number 77, the first search fails, but product and receipt
        // still match.
        const auto same = std::ranges::find_if(mPendingOrders, [&](const Pending& pOne) {
            return pOne.Info.ProductId == pOrder.ProductId && pOne.Info.Receipt == pOrder.Receipt;
        });
        pending = same == mPendingOrders.end() ? nullptr : &*same;
    }
    // The stored key is copied now, because Remove makes the pointer invalid and the set must
    // receive the key under which the order was listed.
    const std::string known = pending ? pending->Info.OrderId : key;
    // DuplicateTransaction means that the store has finished the order already, so it counts as
    // success. After any other failure the entry stays, free to be confirmed again.
    if (pFailure && pFailure != PurchaseFailure::DuplicateTransaction) {
        if (pending) {
            pending->IsConfirming = false;
        }
        Log("订单确认失败，保留待处理订单以便重试，orderId={0}，reason={1}", key, NameOf(*pFailure));
        return;
    }
    Remove(known);
    mConfirmedOrderIds.insert(known);
    Log(pFailure ? "Apple 订单已在商店完成，按幂等成功处理，orderId={0}" : "订单确认成功，orderId={0}", key);
}

// ---- Tokens

std::string IAPManager::OnCreateAppAccountToken(int pShopConfigId) const {
    if (pShopConfigId < 1) {
        LogError("无法为无效商品配置创建 appAccountToken，shopConfigId={0}", pShopConfigId);
        return "";
    }
    const Services& services = Services::Get();
    // Fifteen digits of a new GUID fill the rest, so two tokens for the same shop number differ.
    const std::string random = UuidDigits(KELV_SDK::NewGuid()).substr(5, 32 - RandomAt);
    // The number 1001 becomes "000003E9", and UuidDigits lowers it. With header h, mark m and
    // random digits r the result is hhhh0000-03e9-mmmm-mrrr-rrrrrrrrrrrr. Header and mark must be
    // four and five hexadecimal digits, or the total is not a UUID.
    std::string token =
        UuidDigits(services.OrderTokenHeader + Format("{0:X8}", pShopConfigId) + services.OrderTokenMark + random);
    for (const size_t hyphen : Hyphens) {
        token.insert(hyphen, "-");
    }
    Debug("OnCreateAppAccountToken AppAccountToken={0}, goodsId={1}", token, pShopConfigId);
    return token;
}

int IAPManager::OnParseAppAccountToken(const std::string& pToken) {
    const Services& services = Services::Get();
    const std::string digits = UuidDigits(pToken);
    // The digits have been lowered, so the header and mark in Services must be in small letters to
    // match. Testing for empty first also ensures that substr has 32 digits to cut from.
    if (digits.empty() || !digits.starts_with(services.OrderTokenHeader) ||
        digits.substr(MarkAt, RandomAt - MarkAt) != services.OrderTokenMark) {
        return 0;
    }
    // The eight digits "000003e9" give 1001 again. Digits that ReadNumber cannot turn into an int
    // give 0, which no created token holds, since numbers below 1 are refused there.
    return Engine::ReadNumber<int>(digits.substr(IdAt, MarkAt - IdAt), 16).value_or(0);
}

}  // namespace Veyra::Store
