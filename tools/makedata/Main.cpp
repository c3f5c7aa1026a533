/*
 * Prepares a data folder in two separate runs, one for pictures and one for the rest. FindFiles
 * first merges the sources into one map by relative path. For "draw", Draw renders each SVG,
 * Arrange gives it a place, and MakeAtlases copies the pixels and writes the pages and
 * descriptions. For "link", LinkOthers makes symbolic links. RemoveLost ends both runs and
 * compares the data folder with the same map.
 */
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <memory>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

// Fills the data folder from assets/ and what is made like it. "draw" draws the SVG pictures of a folder into atlases, and
// each one's file there tells its place; "link" links all other files.

namespace fs = std::filesystem;

namespace {

// The limit for a picture itself. A page may be larger by a margin on both sides, 2056 in all, so
// that a picture of 2048 still fits.
constexpr int MaxPage = 2048;
// Around every picture, filled with its own edge, so that nothing of its neighbours shines in, also not when the atlas
// is halved twice for drawing it small.
constexpr int Margin = 4;

struct Surface {
    // Shared, so copying a Surface or a Picture copies the pointer and not the pixels. The last
    // owner destroys the surface.
    std::shared_ptr<cairo_surface_t> mSurface;
    int mWidth, mHeight;

    Surface(int pWidth, int pHeight)
        : mSurface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, pWidth, pHeight), cairo_surface_destroy),
          mWidth(pWidth),
          mHeight(pHeight) {}

    uint32_t* Row(int pY) const {
        // The stride is in bytes and can be more than four times the width, so it is applied
        // before the cast to pixels.
        return reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(mSurface.get()) +
                                           pY * cairo_image_surface_get_stride(mSurface.get()));
    }
};

struct Picture {
    fs::path mFile;
    // Already JSON text, which MakeAtlases pastes in as it is.
    std::string mPivot, mBorder, mUnits;
    Surface mPixels;
    // The corner of the picture within its page, counted from the top and without the margin.
    // Arrange sets it together with the page.
    int mX = 0, mY = 0;
    size_t mPage = 0;
};

// The numbers of an attribute of the <svg> element as a JSON list, or the default.
std::string Attribute(const std::string& pText, const std::string& pName, size_t pCount, const char* pDefault) {
    size_t begin = pText.find("<svg");
    // Searches just the opening tag, so that the same attribute on an inner element isn't taken.
    std::string head = pText.substr(begin, pText.find('>', begin) - begin);
    size_t at = head.find(pName + "=\"");
    if (at == std::string::npos) {
        return pDefault;
    }
    std::istringstream words(head.substr(at + pName.size() + 2));
    std::vector<double> numbers;
    // Reads numbers separated by blanks and ends at the closing quote or when it has enough.
    for (double number; numbers.size() < pCount && words >> number;) {
        numbers.push_back(number);
    }
    // One number stands for all: data-border="8" gives [8, 8, 8, 8]. Two or three would be
    // ambiguous there and are refused, as is an empty value.
    if (numbers.size() != pCount && numbers.size() != 1) {
        throw std::runtime_error(pName + " needs " + std::to_string(pCount) + " numbers");
    }
    numbers.resize(pCount, numbers[0]);
    std::ostringstream list;
    for (size_t i = 0; i < pCount; ++i) {
        list << (i ? ", " : "") << numbers[i];
    }
    // A single number is written without brackets, which Draw relies on when it compares data-trim
    // with "0".
    return pCount == 1 ? list.str() : "[" + list.str() + "]";
}

/// Cuts off the empty border of a picture.
Surface Trim(const Surface& pWhole) {
    // Starts inside out, so that the first visible pixel sets all four edges. Right and bottom lie
    // one past the last visible pixel: columns 3 to 9 give left 3, right 10 and a width of 7.
    int left = pWhole.mWidth, top = pWhole.mHeight, right = 0, bottom = 0;
    for (int y = 0; y < pWhole.mHeight; ++y) {
        const uint32_t* row = pWhole.Row(y);
        for (int x = 0; x < pWhole.mWidth; ++x) {
            // The topmost byte is alpha, so even a barely visible pixel counts.
            if (row[x] >> 24) {
                left = std::min(left, x);
                right = std::max(right, x + 1);
                top = std::min(top, y);
                bottom = y + 1;
            }
        }
    }
    // A visible pixel makes this at least 1, so 0 means that there was none.
    if (right == 0) {
        throw std::runtime_error("is empty");
    }
    Surface part(right - left, bottom - top);
    for (int y = top; y < bottom; ++y) {
        std::memcpy(part.Row(y - top), pWhole.Row(y) + left, static_cast<size_t>(part.mWidth) * 4);
    }
    return part;
}

Picture Draw(const fs::path& pFile) {
    std::string text = Engine::ReadFile(pFile).value_or("");
    GError* error = nullptr;
    RsvgHandle* svg = rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error);
    if (!svg) {
        throw std::runtime_error(error->message);
    }
    double width = 0, height = 0;
    // Also refuses pictures without a size of their own. The upper limit is what lets Arrange rely
    // on each picture fitting on a page.
    if (!rsvg_handle_get_intrinsic_size_in_pixels(svg, &width, &height) || width < 1 || height < 1 || width > MaxPage ||
        height > MaxPage) {
        throw std::runtime_error("needs a width and a height from 1 to 2048");
    }
    // The surface is rounded up to whole pixels, while the drawing below keeps its exact size: a
    // width of 63.2 gets 64 pixels and isn't stretched.
    Picture picture{pFile, Attribute(text, "data-pivot", 2, "[0.5, 0.5]"),
                    Attribute(text, "data-border", 4, "[0, 0, 0, 0]"), Attribute(text, "data-units", 1, "100"),
                    Surface(static_cast<int>(std::ceil(width)), static_cast<int>(std::ceil(height)))};
    cairo_t* pen = cairo_create(picture.mPixels.mSurface.get());
    RsvgRectangle place = {0, 0, width, height};
    bool drawn = rsvg_handle_render_document(svg, pen, &place, &error);
    cairo_destroy(pen);
    g_object_unref(svg);
    if (!drawn) {
        throw std::runtime_error(error->message);
    }
    // Cairo asks for this before pixels are read directly, as Trim and MakeAtlases do.
    cairo_surface_flush(picture.mPixels.mSurface.get());
    if (Attribute(text, "data-trim", 1, "0") != "0") {
        picture.mPixels = Trim(picture.mPixels);
    }
    return picture;
}

/// Lays the pictures in rows, the highest first. Returns the sizes of the pages.
std::vector<std::pair<int, int>> Arrange(std::vector<Picture>& pPictures) {
    // Stable, so that pictures of the same height keep their order by path and the same input
    // gives the same atlas.
    std::stable_sort(pPictures.begin(), pPictures.end(),
                     [](const Picture& pA, const Picture& pB) { return pA.mPixels.mHeight > pB.mPixels.mHeight; });
    long area = 0;
    int widest = 0;
    for (const Picture& picture : pPictures) {
        int width = picture.mPixels.mWidth + 2 * Margin;
        area += static_cast<long>(width) * (picture.mPixels.mHeight + 2 * Margin);
        widest = std::max(widest, width);
    }
    // Aims at a square page with a tenth to spare: an area of 1,000,000 gives a side of 1100. It
    // never gets narrower than the widest picture, which Draw has kept within the upper bound.
    int side = std::clamp(static_cast<int>(std::sqrt(static_cast<double>(area)) * 1.1), widest, MaxPage + 2 * Margin);
    std::vector<std::pair<int, int>> pages;
    int x = 0, y = 0, row = 0;
    for (Picture& picture : pPictures) {
        int width = picture.mPixels.mWidth + 2 * Margin;
        int height = picture.mPixels.mHeight + 2 * Margin;
        if (x + width > side) {
            x = 0;
            y += row;
            row = 0;
        }
        // As heights only fall, a picture that no longer fits below is the first of its row, so no
        // row is split between pages.
        if (pages.empty() || y + height > MaxPage + 2 * Margin) {
            pages.emplace_back(0, 0);
            x = y = row = 0;
        }
        picture.mPage = pages.size() - 1;
        picture.mX = x + Margin;
        picture.mY = y + Margin;
        x += width;
        row = std::max(row, height);
        // A page is just as large as what lies on it, which can be less than side.
        pages.back() = {std::max(pages.back().first, x), std::max(pages.back().second, y + row)};
    }
    return pages;
}

void MakeAtlases(std::vector<Picture>& pPictures, const fs::path& pFolder, const std::string& pAddress) {
    // Has to come first: it sorts the pictures and sets the places that are used below.
    std::vector<std::pair<int, int>> sizes = Arrange(pPictures);
    std::vector<Surface> pages;
    pages.reserve(sizes.size());
    for (auto [width, height] : sizes) {
        pages.emplace_back(width, height);
    }
    for (const Picture& picture : pPictures) {
        const Surface& page = pages[picture.mPage];
        const Surface& from = picture.mPixels;
        // Runs over the margin as well. The clamp repeats the first and last row there, and the
        // fills below stretch the outer pixels sideways, so the corners take the corner pixels.
        for (int y = -Margin; y < from.mHeight + Margin; ++y) {
            const uint32_t* row = from.Row(std::clamp(y, 0, from.mHeight - 1));
            uint32_t* to = page.Row(picture.mY + y) + picture.mX;
            std::memcpy(to, row, static_cast<size_t>(from.mWidth) * 4);
            std::fill(to - Margin, to, row[0]);
            std::fill(to + from.mWidth, to + from.mWidth + Margin, row[from.mWidth - 1]);
        }
        std::ostringstream place;
        // The rect counts from the bottom of the page: a picture 32 high at mY 4 on a page 100
        // high gets 100 - 4 - 32 = 64.
        place << "{\"atlas\": \"" << pAddress << "atlas" << picture.mPage << ".png\", \"rect\": [" << picture.mX << ", "
              << page.mHeight - picture.mY - from.mHeight << ", " << from.mWidth << ", " << from.mHeight
              << "], \"size\": [" << from.mWidth << ", " << from.mHeight << "], \"pivot\": " << picture.mPivot
              << ", \"border\": " << picture.mBorder << ", \"units\": " << picture.mUnits << "}\n";
        // The description keeps the name of the picture, .svg included. RemoveLost depends on this
        // to find its source by the same relative path.
        fs::path file = pFolder / picture.mFile.filename();
        if (!Engine::WriteFile(file, place.str())) {
            throw std::runtime_error(file.string() + " cannot be written");
        }
    }
    for (size_t i = 0; i < pages.size(); ++i) {
        fs::path file = pFolder / ("atlas" + std::to_string(i) + ".png");
        // Tells Cairo that the pixels were changed behind its back, before it writes them out.
        cairo_surface_mark_dirty(pages[i].mSurface.get());
        if (cairo_surface_write_to_png(pages[i].mSurface.get(), file.c_str()) != CAIRO_STATUS_SUCCESS) {
            throw std::runtime_error(file.string() + " cannot be written");
        }
    }
}

using Files = std::map<fs::path, fs::directory_entry>;

/// The files of all sources by their paths below them.
Files FindFiles(const std::vector<fs::path>& pSources) {
    Files files;
    for (const fs::path& source : pSources) {
        for (const auto& entry : fs::recursive_directory_iterator(source)) {
            if (!entry.is_directory()) {
                // When two sources have a file at the same relative path, the one named later on
                // the command line wins.
                files.insert_or_assign(entry.path().lexically_relative(source), entry);
            }
        }
    }
    return files;
}

bool IsPicture(const fs::path& pFile) {
    return pFile.extension() == ".svg";
}

/// False when a picture could not be drawn.
bool DrawPictures(const Files& pFiles, const fs::path& pData) {
    bool good = true;
    // Grouped by folder, because each folder gets atlases of its own, numbered from 0.
    std::map<fs::path, std::vector<Picture>> folders;
    for (const auto& [relative, entry] : pFiles) {
        if (IsPicture(relative)) {
            try {
                folders[relative.parent_path()].push_back(Draw(entry.path()));
            } catch (const std::exception& error) {
                // One broken picture doesn't stop the others, but it makes the run end with 1.
                Engine::Log::Error(entry.path().string() + ": " + error.what());
                good = false;
            }
        }
    }
    for (auto& [folder, pictures] : folders) {
        fs::create_directories(pData / folder);
        // Pictures at the top get no prefix, so that their address doesn't start with a slash.
        MakeAtlases(pictures, pData / folder, folder.empty() ? "" : folder.generic_string() + "/");
    }
    return good;
}

void LinkOthers(const Files& pFiles, const fs::path& pData) {
    for (const auto& [relative, entry] : pFiles) {
        if (!IsPicture(relative)) {
            fs::create_directories((pData / relative).parent_path());
            // A link can't be created where something already is. This removes an old link itself
            // and not the file it points to.
            fs::remove(pData / relative);
            fs::create_symlink(entry.path(), pData / relative);
        }
    }
}

/// Removes what has left the sources from the data.
void RemoveLost(const Files& pFiles, const fs::path& pData) {
    // Collected first and removed afterwards, since the folder shouldn't change while it is being
    // walked through.
    std::vector<fs::path> lost;
    for (const auto& entry : fs::recursive_directory_iterator(pData)) {
        // A description goes when its picture is in no source any more, and a link when its target
        // is gone, as exists follows it. Other plain files, such as the atlases, are left alone.
        if (IsPicture(entry.path()) ? !pFiles.contains(entry.path().lexically_relative(pData))
                                    : entry.is_symlink() && !fs::exists(entry.path())) {
            lost.push_back(entry.path());
        }
    }
    for (const fs::path& file : lost) {
        fs::remove(file);
    }
}

}  // namespace

int main(int pCount, char** pArguments) {
    const std::string what = pCount > 1 ? pArguments[1] : "";
    if (pCount < 4 || (what != "draw" && what != "link")) {
        Engine::Log::Error("makedata draw|link ASSETS... DATA");
        return 2;
    }
    try {
        std::vector<fs::path> sources;
        for (int i = 2; i < pCount - 1; ++i) {
            // Absolute, because the links store these paths, and a relative one would be looked up
            // from the folder of the link.
            sources.push_back(fs::absolute(pArguments[i]));
        }
        const fs::path data = fs::absolute(pArguments[pCount - 1]);
        const Files files = FindFiles(sources);
        bool good = true;
        if (what == "draw") {
            good = DrawPictures(files, data);
        } else {
            LinkOthers(files, data);
        }
        // Runs after either command, when the new files are in place and old links have been
        // renewed.
        RemoveLost(files, data);
        return good ? 0 : 1;
    } catch (const std::exception& error) {
        Engine::Log::Error(error.what());
        return 1;
    }
}
