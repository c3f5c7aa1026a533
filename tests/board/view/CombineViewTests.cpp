/*
 * Builds small boards from rows of '#' and '.', lets the outline controller decide which sprites
 * of the grids show, and turns the enabled ones into text. Each grid gets a tile and twelve border
 * sprites as named children; the controller is told the shape grid by grid and works out the
 * borders in one Draw() at the end. The test compares that text for a lone grid, a pair and a
 * diagonal.
 */
#include "board/view/CombineView.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

namespace Tolvar::Eliminate {
namespace {

/// What each grid of a picture draws, from its upper left: "t" for the tile, then the numbers of inner and outer
/// corners and of sides.
std::vector<std::string> Drawn(const std::vector<std::string>& pRows) {
    const int rows = static_cast<int>(pRows.size());
    const int columns = static_cast<int>(pRows[0].size());
    CombineViewController outline(rows, columns);
    std::vector<Engine::SceneObject*> objects;
    std::vector<std::unique_ptr<CombineView>> pieces;
    // Row 0 is the lowest, while the strings start at the top. Counting down fills the objects in
    // reading order, and with two rows, row 1 reads pRows[0].
    for (int row = rows - 1; row >= 0; --row) {
        for (int column = 0; column < columns; ++column) {
            Engine::SceneObject* object = Engine::SceneObject::Create("grid");
            const auto add = [&](const std::string& pName) {
                Engine::SceneObject::Create(pName, object)->Add<Engine::SpriteRenderer>();
            };
            add("skin1");
            for (const char* part : {"skin_in", "skin_out", "skin_side"}) {
                for (int i = 0; i < 4; ++i) {
                    add(part + std::to_string(i));
                }
            }
            objects.push_back(object);
            pieces.push_back(std::make_unique<CombineView>(*object));
            outline.SetPiece({row, column}, pieces.back().get());
            outline.SetActive({row, column},
                              pRows[static_cast<size_t>(rows - 1 - row)][static_cast<size_t>(column)] == '#');
        }
    }
    outline.Draw();

    std::vector<std::string> drawn;
    for (const Engine::SceneObject* object : objects) {
        std::string text;
        for (const Engine::SceneObject* part : object->Children()) {
            if (part->Get<Engine::SpriteRenderer>()->Enabled()) {
                // Children come in the order they were added, which fixes the order of the words.
                // "skin_out3" loses its first five letters and becomes "out3".
                text += part->Name == "skin1" ? "t" : (text.empty() ? "" : " ") + part->Name.substr(5);
            }
        }
        drawn.push_back(text);
    }
    return drawn;
}

TEST(CombineViewTest, BordersFollowTheShape) {
    Engine::World::Quit();
    using Lines = std::vector<std::string>;
    const std::string alone = "t out0 out1 out2 out3";
    EXPECT_EQ(Drawn({"#"}), Lines{alone});
    EXPECT_EQ(Drawn({"##"}), (Lines{"t out0 out3 side0 side2", "t out1 out2"}));
    // Where two tiles touch at a corner, each shows one inner corner in place of an outer one. The
    // empty grids draw nothing.
    EXPECT_EQ(Drawn({".#", "#."}), (Lines{"", "t in0 out0 out1 out2", "t in2 out0 out2 out3", ""}));
}

}  // namespace
}  // namespace Tolvar::Eliminate
