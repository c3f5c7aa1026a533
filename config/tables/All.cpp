/*
 * Builds the catalogue of tables and looks them up by name. The headers matter although no name
 * from them is used here: each brings in the TableType objects of its tables, which All collects
 * from the chain that starts at sLast. Find then searches the sorted result.
 */
#include "config/tables/Activities.h"
#include "config/tables/Board.h"
#include "config/tables/Cards.h"
#include "config/tables/Guide.h"
#include "config/tables/HomeWorld.h"
#include "config/tables/Interface.h"
#include "config/tables/Items.h"
#include "config/tables/Levels.h"
#include "config/tables/Shop.h"

#include <algorithm>

namespace ZelFramework::Scheme {

// Here because whoever asks for all tables must link all declarations.
const std::vector<const TableType*>& TableType::All() {
    // Built at the first call and kept, so a table that joins the chain later is not in it. Call
    // it only after the static objects are initialised.
    static const std::vector<const TableType*> all = [] {
        std::vector<const TableType*> types;
        for (const TableType* type = sLast; type; type = type->mNext) {
            types.push_back(type);
        }
        // Find searches by halves and needs this order; the order of the chain itself does not
        // matter.
        std::ranges::sort(types, {}, &TableType::Name);
        return types;
    }();
    return all;
}

const TableType* TableType::Find(std::string_view pName) {
    const auto at = std::ranges::lower_bound(All(), pName, {}, &TableType::Name);
    // lower_bound stops at the first name that is not less than pName, so it may be another one: a
    // search for "Card" can stop at CardData, and the comparison turns that into null. Letter case
    // counts.
    return at != All().end() && (*at)->Name == pName ? *at : nullptr;
}

}  // namespace ZelFramework::Scheme
