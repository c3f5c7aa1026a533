#pragma once

#include <map>
#include <string>

namespace Tolvar::IAPManager {

struct ProductData {
    std::string Id;
    std::string Price;  ///< as the player reads it
    std::string CurrencyCode;
    double PriceValue = 0;
};

/// What the phone's store sells, once it has answered; elsewhere there is no store.
inline std::map<std::string, ProductData> Products;

/// Null for what it does not know.
inline const ProductData* GetProductInfo(const std::string& pId) {
    const auto product = Products.find(pId);
    return product == Products.end() ? nullptr : &product->second;
}

}  // namespace Tolvar::IAPManager
