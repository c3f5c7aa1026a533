/*
 * Places rectangles on pages of one size, opening another page when none has room. Pack shrinks
 * what is larger than a page, sorts the sizes from large to small and offers each to the pages in
 * turn. Each PagePacker keeps a list of free rectangles, takes the one that fits most tightly and
 * cuts the used space out of the list. The results come back in the order of the sources, whatever
 * the order of placing.
 */
#include "world/texture_array/TextureArrayPacker.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>
#include <tuple>

namespace TextureArrayBuilder {
namespace {

/// The rectangles that are still free on a page; they may overlap.
class PagePacker {
public:
    explicit PagePacker(const glm::ivec2& pSize) : mSize(pSize), mFree{{0, 0, pSize.x, pSize.y}} {}

    /// False when there is no room. The padding is kept free behind it, as far as the page goes.
    bool TryInsert(const glm::ivec2& pSize, int pPadding, PixelRect& pPlace) {
        const PixelRect* best = nullptr;
        std::pair<int64_t, int64_t> least;
        for (const PixelRect& free : mFree) {
            const glm::ivec2 rest(free.Width - pSize.x, free.Height - pSize.y);
            // Fits are compared by the smaller side left over, then by the area left over. A
            // picture of 100 x 50 leaves 156 in a space of 256 x 256 but only 10 in one of 120 x
            // 60, so it goes into the latter. On a tie the earlier space wins.
            const int64_t area = int64_t{free.Width} * free.Height - int64_t{pSize.x} * pSize.y;
            const std::pair<int64_t, int64_t> waste(std::min(rest.x, rest.y), area);
            if (rest.x >= 0 && rest.y >= 0 && (!best || waste < least)) {
                best = &free;
                least = waste;
            }
        }
        if (!best) {
            return false;
        }
        pPlace = {best->X, best->Y, pSize.x, pSize.y};
        const glm::ivec2 rest = mSize - glm::ivec2(best->X, best->Y) - pSize;
        // Padding is cut off at the page's edge and does not count when looking for room: a
        // picture 255 wide on a page of 256 takes 1 of its 2 pixels, and one as wide as the page
        // takes none.
        Occupy({best->X, best->Y, pSize.x + std::min(rest.x, pPadding), pSize.y + std::min(rest.y, pPadding)});
        return true;
    }

private:
    void Occupy(const PixelRect& pTaken) {
        for (size_t i = mFree.size(); i-- > 0;) {
            // This is a copy because the erase below would leave a reference pointing at something
            // else. The strips added at the end lie outside the taken space, so the backward loop
            // need not visit them.
            const PixelRect free = mFree[i];
            if (pTaken.X >= free.Right() || pTaken.Right() <= free.X || pTaken.Y >= free.Top() ||
                pTaken.Top() <= free.Y) {
                continue;
            }
            mFree.erase(mFree.begin() + static_cast<ptrdiff_t>(i));
            // Left, right, below and above, each as long as the old space allows. Taking 102 x 52
            // from the corner of an empty 256 x 256 page leaves 154 x 256 on the right and 256 x
            // 204 above; the other two are empty and go in the next loop.
            mFree.push_back({free.X, free.Y, pTaken.X - free.X, free.Height});
            mFree.push_back({pTaken.Right(), free.Y, free.Right() - pTaken.Right(), free.Height});
            mFree.push_back({free.X, free.Y, free.Width, pTaken.Y - free.Y});
            mFree.push_back({free.X, pTaken.Top(), free.Width, free.Top() - pTaken.Top()});
        }
        // What is empty, or lies within another one.
        for (size_t i = mFree.size(); i-- > 0;) {
            const PixelRect& free = mFree[i];
            const auto holds = [&](const PixelRect& pOther) {
                return &pOther != &free && pOther.X <= free.X && pOther.Y <= free.Y && pOther.Right() >= free.Right() &&
                       pOther.Top() >= free.Top();
            };
            // Rectangles go one at a time, so of two equal ones the later is removed and the
            // earlier, no longer held by a twin, remains.
            if (free.Width < 1 || free.Height < 1 || std::ranges::any_of(mFree, holds)) {
                mFree.erase(mFree.begin() + static_cast<ptrdiff_t>(i));
            }
        }
    }

    glm::ivec2 mSize;
    std::vector<PixelRect> mFree;
};

void Check(bool pIsGood, const char* pWhy) {
    if (!pIsGood) {
        throw std::invalid_argument(pWhy);
    }
}

}  // namespace

glm::ivec2 TextureArrayPacker::ScaleToFit(const glm::ivec2& pSize, const glm::ivec2& pPageSize) {
    // In whole numbers: the side that is too long becomes exactly that of the page.
    const auto scaled = [&](int pSide, int pOther, int pPage) {
        // The product is formed in 64 bits so that large sides cannot overflow, and a very thin
        // picture keeps at least one pixel.
        return std::max(1, static_cast<int>(int64_t{pSide} * pPage / pOther));
    };
    if (pSize.x <= pPageSize.x && pSize.y <= pPageSize.y) {
        return pSize;
    }
    // Compares the two ratios of page to picture without dividing. For 512 x 300 on a 256 x 256
    // page, 76800 is less than 131072, so the width becomes 256 and the height 300 * 256 / 512 =
    // 150.
    return int64_t{pPageSize.x} * pSize.y <= int64_t{pPageSize.y} * pSize.x
               ? glm::ivec2(pPageSize.x, scaled(pSize.y, pSize.x, pPageSize.x))
               : glm::ivec2(scaled(pSize.x, pSize.y, pPageSize.y), pPageSize.y);
}

TextureArrayPackingResult TextureArrayPacker::Pack(std::span<const TextureArrayPackingSource> pSources,
                                                   const glm::ivec2& pPageSize, int pPadding) {
    Check(pPageSize.x >= 1 && pPageSize.y >= 1, "Page size must be greater than zero.");
    Check(pPadding >= 0, "Padding cannot be negative.");
    std::vector<glm::ivec2> sizes;
    for (const TextureArrayPackingSource& source : pSources) {
        Check(source.Size.x >= 1 && source.Size.y >= 1, "Source texture size must be greater than zero.");
        sizes.push_back(ScaleToFit(source.Size, pPageSize));
    }
    std::vector<size_t> order(sizes.size());
    std::iota(order.begin(), order.end(), size_t{0});
    std::ranges::sort(order, {}, [&](size_t pIndex) {
        const glm::ivec2& size = sizes[pIndex];
        // Longest side first, then largest area. The index settles ties, so the same input gives
        // the same layout although the sort is not stable.
        return std::tuple(-std::max(size.x, size.y), -int64_t{size.x} * size.y, pIndex);
    });

    TextureArrayPackingResult result;
    result.Entries.resize(sizes.size());
    std::vector<PagePacker> pages;
    const glm::vec4 page(pPageSize, pPageSize);
    for (const size_t index : order) {
        auto& [slice, place, uv] = result.Entries[index];
        const auto fits = [&, &place = place](PagePacker& pPage) {
            return pPage.TryInsert(sizes[index], pPadding, place);
        };
        // The test itself does the placing: the first page that accepts the picture has already
        // reserved the space and filled in place. A page that refuses changes nothing.
        auto found = std::ranges::find_if(pages, fits);
        if (found == pages.end()) {
            pages.emplace_back(pPageSize);
            // Adding a page may move the vector's contents, so the iterator is taken anew.
            found = pages.end() - 1;
            fits(*found);  // nothing is larger than a page
        }
        slice = static_cast<int>(found - pages.begin());
        // The padding is not part of this: a picture 128 wide at 64 on a page of 256 gets 0.25 and
        // 0.5.
        uv = glm::vec4(place.X, place.Y, place.Width, place.Height) / page;
    }
    result.Pages = static_cast<int>(pages.size());
    return result;
}

}  // namespace TextureArrayBuilder
