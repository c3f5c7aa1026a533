/*
 * Plays purchases through without a shop: Connect reads the open orders, Purchase adds one and
 * ConfirmPurchase takes it out again. The list in memory and the file are kept alike by undoing a
 * change that cannot be written. The results of fetching, buying and confirming go through Tell to
 * the Listener a frame later, so Connect has to come first. An order that stays unconfirmed blocks
 * another purchase of the same product, and FetchPurchases reports it again.
 */
#include "engine/assets/Assets.h"
#include "engine/core/Data.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Settings.h"
#include "platform/StoreService.h"
#include "telemetry/tracker/WexoDeviceFingerprint.h"

#include <algorithm>

namespace Tolvar {

void StoreOrder::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(ProductId, Quantity, TransactionId, Receipt);
}

namespace {

/// A line of "Products.json"; the price is what this store asks.
struct Product {
    std::string Id, Type, GooglePlay;
    double Price = 0;
    void Describe(Engine::Fields& pFields) { LIST_FIELDS(Id, Type, GooglePlay, Price); }
};

/// Takes no money. What was bought lies in "Store.json" among the saves until it is confirmed. The setting StoreFailure,
/// a PurchaseFailure by its name, lets purchases fail.
class LocalStore : public StoreService {
public:
    std::vector<ProductDefinition> Catalogue() override {
        std::vector<ProductDefinition> products;
        for (const Product& product : Products()) {
            // A product without a GooglePlay name is sold under its own Id, so the store-specific
            // name is empty only if both are.
            products.push_back(
                {product.Id, product.GooglePlay.empty() ? product.Id : product.GooglePlay, product.Type});
        }
        return products;
    }

    Engine::Task<> Connect(Listener& pListener) override {
        PhoneCalls::Add("Store.Connect");
        // Set before the first wait, so that reports have their receiver even while the orders are
        // still being read. Only the address is kept: the listener must live as long as reports
        // can come.
        mListener = &pListener;
        co_await Engine::NextFrame();
        // Connecting again starts from the file. If there is none, or it cannot be read as orders,
        // the list stays empty.
        mOrders.clear();
        if (const auto text = Engine::ReadFile(File())) {
            try {
                mOrders = Engine::DataFile(*text, File().string()).Root().As<std::vector<StoreOrder>>();
            } catch (const Engine::DataError& error) {
                // Kept aside: the next purchase would otherwise write over what may still be mended by hand.
                const std::string aside = File().string() + ".damaged";
                // With an error code rename does not throw, so a failed move does not break off
                // Connect.
                std::error_code ignored;
                std::filesystem::rename(File(), aside, ignored);
                Engine::Log::Error(error.what() + ("; the file is kept as " + aside));
            }
        }
    }

    void FetchProducts(std::vector<ProductDefinition> pProducts) override {
        PhoneCalls::Add("Store.FetchProducts {0}", pProducts.size());
        if (Engine::Device::Get().Network == Engine::Reachability::None) {
            // The lambda copies the list, since it runs after this call has returned and its
            // parameter is gone.
            return Tell([=, this] { mListener->OnProductsFetchFailed(pProducts, "there is no network"); });
        }
        std::vector<StoreProduct> found;
        const std::vector<Product> known = Products();
        for (ProductDefinition& wanted : pProducts) {
            // Looked up by Id, not by the store-specific name. What "Products.json" does not list
            // is left out of the answer without an error; the rest keeps the order of the request.
            const auto product = std::ranges::find(known, wanted.Id, &Product::Id);
            if (product != known.end()) {
                // A price of 4.99 is shown as "$4.99" and also passed on as a number.
                found.push_back(
                    {std::move(wanted), ZelFramework::Format("${0:F2}", product->Price), "USD", product->Price});
            }
        }
        Tell([=, this] { mListener->OnProductsFetched(found); });
    }

    void FetchPurchases() override {
        PhoneCalls::Add("Store.FetchPurchases");
        Tell([this] {
            // Goes through a copy, because a listener may confirm an order at once, and
            // ConfirmPurchase erases from mOrders. The copy is taken when the report runs, so it
            // holds the orders of that moment.
            for (const StoreOrder& order : std::vector(mOrders)) {
                mListener->OnPurchasePending(order);
            }
        });
    }

    void Purchase(const std::string& pStoreSpecificId) override {
        PhoneCalls::Add("Store.Purchase {0}", pStoreSpecificId);
        StoreOrder order = {.ProductId = pStoreSpecificId};
        std::optional<PurchaseFailure> failure =
            Engine::ParseEnum<PurchaseFailure>(Engine::Settings::Get().GetText("StoreFailure"));
        // Outranks the failure from the settings: a product has at most one open order at a time.
        if (std::ranges::count(mOrders, pStoreSpecificId, &StoreOrder::ProductId) > 0) {
            failure = PurchaseFailure::ExistingPurchasePending;
        }
        if (!failure) {
            order.TransactionId = "LOCAL." + KELV_SDK::NewGuid();
            order.Receipt = R"({"orderId":")" + order.TransactionId + R"(","productId":")" + pStoreSpecificId + R"("})";
            mOrders.push_back(order);
            // Written before success is reported, so a purchase that the listener hears of is also
            // found after a restart. If writing fails, the order is taken back and reported as
            // failed.
            if (!Save()) {
                mOrders.pop_back();
                failure = PurchaseFailure::Unknown;
            }
        }
        Tell([=, this] {
            if (failure) {
                mListener->OnPurchaseFailed(order, *failure, "");
            } else {
                mListener->OnPurchasePending(order);
            }
        });
    }

    void ConfirmPurchase(const StoreOrder& pOrder) override {
        PhoneCalls::Add("Store.ConfirmPurchase {0}", pOrder.TransactionId);
        std::optional<PurchaseFailure> failure;
        // Kept to restore the list if the file cannot be written; the order then stays open and
        // can be confirmed again.
        std::vector<StoreOrder> before = mOrders;
        if (std::erase_if(mOrders,
                          [&](const StoreOrder& pOne) { return pOne.TransactionId == pOrder.TransactionId; }) == 0) {
            failure = PurchaseFailure::PurchaseMissing;
        } else if (!Save()) {
            mOrders = std::move(before);
            failure = PurchaseFailure::Unknown;
        }
        Tell([=, this, order = pOrder] { mListener->OnPurchaseConfirmed(order, failure); });
    }

    bool SetAppAccountToken(const std::string&) override { return false; }

private:
    static std::vector<Product> Products() {
        const std::string name = "Products.json";
        // Read anew on each call. A missing asset counts as an empty list, so the store then
        // simply has nothing to offer.
        return Engine::DataFile(Engine::LoadAsset(name).value_or("[]"), name).Root().As<std::vector<Product>>();
    }
    static std::filesystem::path File() { return Engine::Folders::Get().Persistent / "Store.json"; }
    bool Save() const { return Engine::WriteFile(File(), Engine::DataFile::Of(mOrders).Text(), true); }

    /// Never during the call.
    void Tell(std::function<void()> pReport) { mReports.Start(TellLater(std::move(pReport))); }
    // Takes the function by value, so that it lies in the coroutine and survives the wait for the
    // next frame.
    static Engine::Task<> TellLater(std::function<void()> pReport) {
        co_await Engine::NextFrame();
        pReport();
    }

    Listener* mListener = nullptr;
    std::vector<StoreOrder> mOrders;
    // Declared last and so destroyed first, while the orders and the listener pointer that its
    // reports use still exist.
    Engine::Routines mReports;
};

}  // namespace

std::unique_ptr<StoreService> StoreService::StandIn() {
    return std::make_unique<LocalStore>();
}

}  // namespace Tolvar
