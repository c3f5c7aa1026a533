/*
 * Tests the purchase manager against a fake store, and then the local store by itself. The fake
 * notes what the manager asks of it, and the tests play the store's answers through the listener
 * it was given on connecting. What the manager tells the game comes back through the global event
 * service and is collected as short texts. The fixture opens the shop in its constructor, so each
 * of its tests begins with a connected store whose products and purchases have been asked for.
 */
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "platform/IAPManager.h"
#include "platform/Services.h"

#include <gmock/gmock.h>

namespace Veyra::Store {
namespace {

using namespace Tolvar;
using namespace ZelFramework;
using Core::EventService;
using Core::ZelDriver;
using testing::ElementsAre;
using testing::IsEmpty;

/// A store that does what the test says, and a game that hears of it.
class Store : public testing::Test {
protected:
    struct Fake : StoreService {
        std::vector<ProductDefinition> Catalogue() override { return Offered; }
        Engine::Task<> Connect(Listener& pListener) override {
            Told = &pListener;
            co_return;
        }
        // Answers within the call itself, so the products are there by the time the fixture's
        // constructor ends.
        void FetchProducts(std::vector<ProductDefinition> pProducts) override {
            std::vector<StoreProduct> products;
            for (const ProductDefinition& product : pProducts) {
                products.push_back({product, "0,99 €", "EUR", 0.99});
            }
            Told->OnProductsFetched(products);
        }
        void FetchPurchases() override { Asked.push_back("fetch"); }
        void Purchase(const std::string& pProduct) override { Asked.push_back("buy " + pProduct); }
        void ConfirmPurchase(const StoreOrder& pOrder) override { Asked.push_back("confirm " + pOrder.TransactionId); }
        // Refuses every token, which makes a purchase that carries one fail before it reaches
        // Purchase.
        bool SetAppAccountToken(const std::string&) override { return false; }

        std::vector<ProductDefinition> Offered = {{"gold", "shop.gold", "Consumable"}};
        Listener* Told = nullptr;
        std::vector<std::string> Asked;
    };

    Store() {
        ZelDriver::GlobalEventSvc = std::make_shared<EventService>();
        ZelDriver::GlobalEventSvc->Init(HEnum::ContextType::Global);
        for (const int id : {GlobalEvent::Global_ShopBuySuccess, GlobalEvent::Global_ShopBuyFail}) {
            ZelDriver::GlobalEventSvc->Subscribe<&Store::Hear>(id, *this);
        }
        auto fake = std::make_unique<Fake>();
        mStore = fake.get();
        // The fake must be in place before OnInit, which connects to the store. StoreService takes
        // it over, and mStore only points to it.
        StoreService::Use(std::move(fake));
        IAPManager::IsGameReady = [this] { return mIsGameReady; };
        mManager.OnInit();
    }
    ~Store() override {
        StoreService::Use(nullptr);
        // The function holds this fixture's address and must not outlive it, as IsGameReady is
        // shared by the whole program.
        IAPManager::IsGameReady = nullptr;
        ZelDriver::GlobalEventSvc = nullptr;
    }

    void Hear(int pEvent, const Value& pFirst, const Value& pSecond) {
        // The second value is an order when something was paid and a plain product name when it
        // failed, so both kinds are tried.
        const auto order = pSecond.Or(std::shared_ptr<PendingOrderInfo>());
        mHeard.push_back((pEvent == GlobalEvent::Global_ShopBuySuccess ? "paid " : "failed ") +
                         pFirst.Or<std::string>("") + " " + (order ? order->ProductId : pSecond.Or<std::string>("")));
    }
    std::vector<std::string> Heard() {
        // Events reach Hear during OnLateUpdate. The list is emptied as it is handed over, so each
        // call gives only what is new since the last one.
        ZelDriver::GlobalEventSvc->OnLateUpdate();
        return std::exchange(mHeard, {});
    }
    std::vector<std::string> Asked() { return std::exchange(mStore->Asked, {}); }
    static StoreOrder Paid(const std::string& pTransaction) {
        return {.ProductId = "shop.gold", .TransactionId = pTransaction, .Receipt = "R"};
    }

    Fake* mStore;
    IAPManager mManager;
    bool mIsGameReady = true;
    std::vector<std::string> mHeard;
};

TEST_F(Store, SellsByEitherNameOnceItIsOpen) {
    EXPECT_EQ(mManager.GetProductInfo("gold")->Id, "shop.gold");
    EXPECT_EQ(mManager.GetProductInfo("shop.gold")->PriceValueString(), "0.99");
    EXPECT_TRUE(mManager.PurchaseClicked("gold", ""));
    // Neither an unknown product nor a refused token gets as far as the store: below, only one
    // "buy" is noted, after the "fetch" from opening.
    EXPECT_FALSE(mManager.PurchaseClicked("silver", ""));
    EXPECT_FALSE(mManager.PurchaseClicked("gold", "no token"));
    EXPECT_THAT(Asked(), ElementsAre("fetch", "buy shop.gold"));
    mStore->Told->OnStoreDisconnected("the phone was switched off");
    // This purchase is lost, but it makes the manager connect anew, and the fake answers at once.
    EXPECT_FALSE(mManager.PurchaseClicked("gold", ""));
    EXPECT_EQ(mManager.State(), IAPState::Initialized) << "the attempt has opened it again";
}

TEST_F(Store, PaidOrdersWaitForTheGameAndAreConfirmedOnce) {
    mIsGameReady = false;
    mStore->Told->OnPurchasePending(Paid("1"));
    mStore->Told->OnPurchasePending(Paid("1"));
    // An order that names no product is dropped, and the repeated transaction "1" is kept once, so
    // one order is left waiting.
    mStore->Told->OnPurchasePending({.Receipt = "R"});
    EXPECT_THAT(Heard(), IsEmpty());
    ASSERT_EQ(mManager.IAPList().size(), 1u);
    mIsGameReady = true;
    mManager.OnCheckStuckOrder("shop.gold");
    EXPECT_THAT(Heard(), ElementsAre("paid R shop.gold"));

    // Throws away the "fetch" noted while the fixture opened the shop.
    Asked();
    EXPECT_TRUE(mManager.OnConfirmPendingPurchase("1"));
    // A second call while the store has yet to answer is accepted but sends nothing more. A
    // transaction that is not in the list gives false.
    EXPECT_TRUE(mManager.OnConfirmPendingPurchase("1"));
    EXPECT_FALSE(mManager.OnConfirmPendingPurchase("2"));
    EXPECT_THAT(Asked(), ElementsAre("confirm 1"));
    mStore->Told->OnPurchaseConfirmed(Paid("1"), PurchaseFailure::StoreNotConnected);
    EXPECT_TRUE(mManager.OnConfirmPendingPurchase("1"));
    EXPECT_THAT(Asked(), ElementsAre("confirm 1")) << "refused, so it is asked again";
    mStore->Told->OnPurchaseConfirmed(Paid("1"), std::nullopt);
    // A finished transaction that the store reports again is neither listed nor told to the game a
    // second time.
    mStore->Told->OnPurchasePending(Paid("1"));
    EXPECT_THAT(mManager.IAPList(), IsEmpty());
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(Store, FindsTheOrderThatWasPaidBefore) {
    Asked();
    // A purchase that is already pending is not told as a failure yet: the manager first asks the
    // store for the purchases it holds.
    mStore->Told->OnPurchaseFailed(Paid(""), PurchaseFailure::ExistingPurchasePending, "");
    EXPECT_THAT(Asked(), ElementsAre("fetch"));
    EXPECT_THAT(Heard(), IsEmpty());
    // Only when that search fails too does the game hear of it, with the reason of the search and
    // the product of the first attempt.
    mStore->Told->OnPurchasesFetchFailed(PurchasesFetchFailure::StoreNotConnected, "");
    EXPECT_THAT(Heard(), ElementsAre("failed StoreNotConnected shop.gold"));
    mStore->Told->OnPurchasePending(Paid(""));
    // Without a transaction number the order gets a name of its own, "receipt:" and 64 characters
    // more.
    EXPECT_EQ(mManager.IAPList().front().OrderId.size(), std::string("receipt:").size() + 64);
    // A duplicate means that the order was paid, so the game is told "paid" once more, while a
    // cancelled purchase is told as a failure.
    mStore->Told->OnPurchaseFailed(Paid(""), PurchaseFailure::DuplicateTransaction, "");
    mStore->Told->OnPurchaseFailed(Paid(""), PurchaseFailure::UserCancelled, "");
    EXPECT_THAT(Heard(), ElementsAre("paid R shop.gold", "paid R shop.gold", "failed UserCancelled shop.gold"));
}

TEST_F(Store, TokensHoldWhatWasBought) {
    Services& services = Services::Get();
    services.OrderTokenHeader = "7a1e";
    services.OrderTokenMark = "5e0c9";
    const std::string token = mManager.OnCreateAppAccountToken(42), other = mManager.OnCreateAppAccountToken(42);
    // 42 is 2a in hexadecimal, written as the eight digits 0000002a behind the header and split by
    // the first dash. The mark fills the next five places. The rest differs between two tokens for
    // the same number.
    EXPECT_THAT(token, testing::MatchesRegex("7a1e0000-002a-5e0c-9...-............"));
    EXPECT_NE(token, other);
    EXPECT_EQ(IAPManager::OnParseAppAccountToken(token), 42);
    EXPECT_EQ(mManager.OnCreateAppAccountToken(0), "");
    // In turn: empty, too short, a mark that is off by one digit, and a number too large for a
    // positive int. Each gives 0, for which no token is made either.
    for (const char* wrong :
         {"", "7a1e", "7a1e0000-002a-5e0d-9000-000000000000", "7a1fffff-ffff-5e0c-9000-000000000000"}) {
        EXPECT_EQ(IAPManager::OnParseAppAccountToken(wrong), 0) << wrong;
    }
}

/// What was paid lies with the store that takes no money until it is confirmed, whatever happens to the game.
TEST(LocalStore, KeepsWhatWasPaid) {
    struct Heard : StoreService::Listener {
        void OnStoreDisconnected(const std::string&) override {}
        void OnProductsFetched(const std::vector<StoreProduct>&) override {}
        void OnProductsFetchFailed(const std::vector<ProductDefinition>&, const std::string&) override {}
        void OnPurchasesFetchFailed(PurchasesFetchFailure, const std::string&) override {}
        void OnPurchasePending(const StoreOrder& pOrder) override { Paid.push_back(pOrder); }
        void OnPurchaseFailed(const StoreOrder&, PurchaseFailure pReason, const std::string&) override {
            Failures.push_back(pReason);
        }
        void OnPurchaseConfirmed(const StoreOrder&, std::optional<PurchaseFailure> pFailure) override {
            IsConfirmed = !pFailure;
        }
        std::vector<StoreOrder> Paid;
        std::vector<PurchaseFailure> Failures;
        bool IsConfirmed = false;
    } heard;
    // The local store gives its answers during a frame's update, not inside the call that asks.
    const auto frame = [] {
        Engine::Clock::Tick();
        Engine::Frame::Run(Engine::Phase::Update);
    };
    // Stands for a new start of the game: the store in use is dropped and a new one connects to
    // the same listener, so only what was kept outside the object carries over.
    const auto start = [&] {
        StoreService::Use(nullptr);
        StoreService::Get().Connect(heard).Complete();
    };
    Engine::Clock::StartFixed();
    start();
    StoreService::Get().Purchase("shop.gold");
    start();  // killed before anybody heard of it
    StoreService::Get().FetchPurchases();
    // The order from before the restart is still unconfirmed, so buying the same product again
    // must fail and not charge twice.
    StoreService::Get().Purchase("shop.gold");
    frame();
    ASSERT_EQ(heard.Paid.size(), 1u);
    EXPECT_THAT(heard.Failures, ElementsAre(PurchaseFailure::ExistingPurchasePending));
    StoreService::Get().ConfirmPurchase(heard.Paid.front());
    frame();
    EXPECT_TRUE(heard.IsConfirmed);
    start();
    StoreService::Get().FetchPurchases();
    frame();
    // Still the one from before: a confirmed order does not come back after another restart.
    EXPECT_EQ(heard.Paid.size(), 1u);
    // The store has been calling the listener, a local of this test, and must be gone before it.
    StoreService::Use(nullptr);
}

}  // namespace
}  // namespace Veyra::Store
