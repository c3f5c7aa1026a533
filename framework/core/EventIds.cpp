/*
 * Turns the text of an event block back into pairs of name and number, counting as the compiler
 * counts enumerators. The names are views into the text that is passed in, so that text has to
 * outlive the result; the Text of a block is static and does.
 */
#include "framework/core/EventIds.h"

#include <charconv>

namespace ZelFramework {

std::vector<std::pair<std::string_view, int>> EventIds(std::string_view pText) {
    std::vector<std::pair<std::string_view, int>> ids;
    int next = 0;
    while (!pText.empty()) {
        std::string_view item = pText.substr(0, pText.find(','));
        // Skips the item with its comma and the one space that stringizing leaves after it. The
        // last item has neither, and min() keeps the cut within the text.
        pText.remove_prefix(std::min(item.size() + 2, pText.size()));
        if (size_t equals = item.find(" = "); equals != item.npos) {
            // The number goes into next itself, so the names that follow count on from it: "A =
            // 1040, B" gives A 1040 and B 1041. The 3 is the length of " = ".
            std::from_chars(item.data() + equals + 3, item.data() + item.size(), next);
            item = item.substr(0, equals);
        }
        ids.emplace_back(item, next++);
    }
    return ids;
}

}  // namespace ZelFramework
