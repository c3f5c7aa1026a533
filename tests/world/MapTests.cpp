/*
 * Checks the way from text to place on the land: numbers and cells are read from strings,
 * BuildMapMgr turns cells into world points, mask pixels and land texts, and PathGrid finds ways
 * over such a text. Each map test makes its own BuildMapMgr where it needs one, and order matters
 * there: conversions need OnInitConfig first, and whatever looks through the camera needs
 * OnSetBuildCamera too. Only the camera test puts objects into the world, so it ends with Quit.
 */
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "world/camera/BuildCameraView.h"
#include "world/map/BuildMapMgr.h"
#include "world/map/NumberUtil.h"

#include <gtest/gtest.h>

#include <limits>

using namespace Tolvar::Build;

namespace {

void ExpectNear(const glm::vec3& pReal, const glm::vec3& pExpected) {
    for (int i = 0; i < 3; ++i) {
        EXPECT_NEAR(pReal[i], pExpected[i], 1e-4f) << "part " << i;
    }
}

}  // namespace

TEST(NumberUtil, ReadsAndGroupsNumbers) {
    EXPECT_EQ(NumberUtil::OnIntParse(" +7\n"), 7);
    EXPECT_EQ(NumberUtil::OnIntParse("-12"), -12);
    // 2147483648 is one more than an int holds; like text that is no number, it gives 0 and does
    // not throw.
    for (const char* text : {"", "a", "7a", "+-7", "2147483648"}) {
        EXPECT_EQ(NumberUtil::OnIntParse(text), 0) << text;
    }
    for (const auto& [text, grouped] :
         {std::pair("1234567", "1 234 567"), {"123", "123"}, {"-123", "- 123"}, {"", ""}}) {
        EXPECT_EQ(NumberUtil::AddThousandthPlace(text), grouped);
    }
    for (const auto& [text, fits] :
         {std::pair("1 234 567", true), {"7", true}, {"1234 567", false}, {"12 34", false}, {"", false}}) {
        EXPECT_EQ(NumberUtil::IsThousandthPlaceNumber(text), fits) << text;
    }
    EXPECT_TRUE(NumberUtil::IsPureNumber("042"));
    EXPECT_FALSE(NumberUtil::IsPureNumber("-1"));
}

TEST(CellPoint, IsAKeyAndAPlaceInTheLandsText) {
    CellPoint point;
    point.OnSet("3;12");
    EXPECT_EQ(point.OnKey(), "3_12");
    // x + y * 20 is 3 + 12 * 20 = 243, so y counts the rows of the text.
    EXPECT_EQ(point.OnIndex(20), 243);
    point.OnSet("");
    EXPECT_EQ(point, (CellPoint{3, 12}));
    EXPECT_THROW(point.OnSet("3_12"), std::invalid_argument);
}

TEST(BuildMapMgr, ConvertsBetweenCellsAndWorld) {
    BuildMapMgr map;
    EXPECT_EQ(map.On3DToCellPoint({5, 0, 5}), (CellPoint{0, 0}));  // no land yet
    map.OnInitConfig(25.6f, 10);
    // Cells are diamonds: x grows towards +x and -z, y towards -x and -z. Nine steps are 3.258348
    // on an axis, so one is 0.362, which is also half a cell's diagonal; the offsets of 0.34 below
    // stay just inside.
    ExpectNear(map.OnCellePointTo3D(0, 0), {0, 0, 3.258348f});
    ExpectNear(map.OnCellePointTo3D(9, 9), {0, 0, -3.258348f});
    ExpectNear(map.OnCellePointTo3D(9, 0), {3.258348f, 0, 0});
    for (int x = 0; x < 10; ++x) {
        for (int y = 0; y < 10; ++y) {
            const glm::vec3 center = map.OnCellePointTo3D(x, y);
            for (const glm::vec3& off : {glm::vec3(0), {0.34f, 0, 0}, {-0.34f, 0, 0}, {0, 0, 0.34f}, {0, 0, -0.34f}}) {
                EXPECT_EQ(map.On3DToCellPoint(center + off), (CellPoint{x, y}));
                EXPECT_EQ(map.OnRevised3DPos(center + off), center);
            }
        }
    }
    // Rows and columns grow towards 0 at the low edges.
    EXPECT_EQ(map.On3DToCellPoint({0, 0, 3.9f}), (CellPoint{0, 0}));
    EXPECT_EQ(map.On3DToCellPoint({-0.2f, 0, 3.5f}), (CellPoint{0, 0}));
    // Cell x follows world x minus z, and infinity minus infinity is not a number; even that has
    // to give 0.
    const float endless = std::numeric_limits<float>::infinity();
    EXPECT_EQ(map.On3DToCellPoint({endless, 0, endless}).x, 0);

    const CellPoint corners[] = {{0, 0}, {9, 0}, {0, 9}, {9, 9}};
    ExpectNear(map.OnGetCenterPos(corners), glm::vec3(0));
    EXPECT_EQ(map.OnGetCenterPos({}), glm::vec3(0));
}

TEST(BuildMapMgr, PutsCellsOnTheFogsMask) {
    BuildMapMgr map;
    map.OnInitConfig(25.6f, 10);
    const auto pixel = [&](CellPoint pPoint) { return map.OnCellPointToMaskPixel(pPoint, {5.12f, 5.12f}, {512, 512}); };
    // Ten cells share 512 pixels, 51.2 each, and both axes are mirrored: the centre of cell 0 is
    // at 512 - 25.6 = 486.4, rounded to 486. Cell y sets the pixel's x and cell x its y, as {9, 0}
    // shows.
    EXPECT_EQ(pixel({0, 0}), glm::ivec2(486, 486));
    EXPECT_EQ(pixel({9, 9}), glm::ivec2(26, 26));
    EXPECT_EQ(pixel({9, 0}), glm::ivec2(486, 26));
}

TEST(BuildMapMgr, SeesTheWorldThroughItsCamera) {
    BuildMapMgr map;
    map.OnInitConfig(25.6f, 80);
    EXPECT_THROW(map.OnScreenPointToRay(), std::logic_error);

    Engine::SceneObject* rig = Engine::SceneObject::Create("rig");
    Engine::SceneObject* eye = Engine::SceneObject::Create("3DCamera", rig);
    auto& camera = eye->Add<Engine::Camera>();
    eye->SetAngles({BuildMapMgr::CAMERA_ANGLE, 0, 0});
    eye->SetPosition({3, 48.82f, 4 - 48.82f});
    ASSERT_EQ(camera.OrthographicSize, 5);
    map.OnSetBuildCamera(&rig->Add<BuildCameraView>());
    const glm::vec3 middle = map.OnMainUICentreTo3D();
    EXPECT_EQ(middle.y, 0);
    EXPECT_NEAR(middle.x, 3, 1e-3f);
    // Height and distance back are both 48.82, so 45 degrees would meet the ground at z 4 exactly;
    // the tolerance leaves room for a tilt close to that.
    EXPECT_NEAR(middle.z, 4, 0.3f);
    EXPECT_EQ(map.OnMainUICentreToCellPoint(), map.On3DToCellPoint(middle));

    // What both cameras see at one place of the screen.
    Engine::SceneObject* front = Engine::SceneObject::Create("front");
    front->Tag = "MainCamera";
    front->Add<Engine::Camera>().OrthographicSize = 11;
    front->SetPosition({0, 0, -20});
    EXPECT_NEAR(map.On3DToUI(nullptr, {3, 0, 4}).y, 0, 1e-3f);
    // One unit of z rises about 0.71 in the tilted view, and 11 / 5 times that is about 1.56.
    // Without the change of scale it would stay below 1.
    EXPECT_GT(map.On3DToUI(nullptr, {3, 0, 5}).y, 1);
    Engine::World::Quit();
}

TEST(BuildMapMgr, LandsAreTexts) {
    const auto dic = [](std::initializer_list<CellPoint> pCells) {
        CellDic cells;
        for (const CellPoint& cell : pCells) {
            cells.emplace(cell.OnKey(), cell);
        }
        return cells;
    };
    const std::string land = BuildMapMgr::OnGetLandCells(2, dic({{1, 0}}), dic({{0, 1}}), {}, {});
    EXPECT_EQ(land, "0120");
    EXPECT_EQ(BuildMapMgr::OnGetLandCellDic(2, land, EBrushType::Visitor), dic({{1, 0}}));
    const CellDic all = dic({{0, 0}});
    const std::string one = BuildMapMgr::OnGetLandCells(1, all, all, all, all);
    // The cell has one digit although four dictionaries claim it, and that digit counts for two of
    // the brushes.
    for (const auto& [brush, count] : {std::pair(EBrushType::Visitor, 1u),
                                       {EBrushType::FixTimeObstacles, 1u},
                                       {EBrushType::GlobalDecoration, 0u},
                                       {EBrushType::SpecialVisitor, 0u}}) {
        EXPECT_EQ(BuildMapMgr::OnGetLandCellDic(1, one, brush).size(), count);
    }
    EXPECT_EQ(BuildMapMgr::OnGetCellDicByCells(3, "1x", 1).size(), 1u);  // a short and damaged one
    EXPECT_EQ(BuildMapMgr::OnGetBuildingCells(2, dic({{0, 0}}), dic({{0, 0}, {1, 1}})), "1002");
}

TEST(BuildMapMgr, CurvesPassTheirPoints) {
    const glm::vec3 points[] = {{0, 0, 0}, {1, 0, 0}, {1, 0, 2}, {3, 0, 2}};
    // Three stretches with 3 + 1 samples each make 12; inner points come twice, as the end of one
    // stretch and the start of the next.
    const auto curve = BuildMapMgr::GenerateCatmullRomCurve(points, 3);
    ASSERT_EQ(curve.size(), 12u);
    for (const auto& [at, point] : {std::pair(0, 0), {3, 1}, {4, 1}, {7, 2}, {8, 2}, {11, 3}}) {
        ExpectNear(curve[static_cast<size_t>(at)], points[point]);
    }
    const MovePath path(std::vector<glm::vec3>{{0, 0, 0}, {1, 0, 0}, {1, 0, 3}});
    ExpectNear(path.At(0.5f), {1, 0, 1});  // by length, not by points
    ExpectNear(path.At(1), {1, 0, 3});
}

TEST(PathGrid, FindsTheShortestWayAroundCorners) {
    const PathGrid grid(5,
                        "11111"
                        "10001"
                        "11101"
                        "14001"
                        "11111");
    using Points = std::vector<CellPoint>;
    // The ends and the turns are listed, not the cells between them.
    EXPECT_EQ(grid.Find({0, 0}, {4, 0}), (Points{{0, 0}, {4, 0}}));
    EXPECT_EQ(grid.Find({2, 2}, {0, 4}), (Points{{2, 2}, {0, 2}, {0, 4}}));
    // The 4 at {1, 3} blocks the way above but lets this visitor through.
    EXPECT_EQ(grid.Find({2, 2}, {1, 4}, PathGrid::SpecialVisitor), (Points{{2, 2}, {1, 2}, {1, 4}}));
    EXPECT_EQ(grid.Find({0, 0}, {9, -3}), (Points{{0, 0}, {4, 0}}));  // the nearest place that can be reached
    EXPECT_TRUE(PathGrid(2, "0000").Find({0, 0}, {1, 1}).empty());
    // The text ends after the first row, and the rest must not count as walkable, or there would
    // be a way round the 0.
    EXPECT_TRUE(PathGrid(3, "101").Find({0, 0}, {2, 0}).empty());
}
