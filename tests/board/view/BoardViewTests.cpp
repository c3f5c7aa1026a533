#include "tests/board/view/ShownBoard.h"

namespace Tolvar::Eliminate {
namespace {

TEST_F(ShownBoard, EveryLevelCanBeSeen) {
    for (const auto& file : std::filesystem::directory_iterator("assets/GameData/LevelMaps")) {
        if (file.path().extension() != ".json") {
            continue;
        }
        SCOPED_TRACE(file.path().stem().string());
        OpenLevel(file.path().stem().string());
        Run(3, false);
        Picture(file.path().stem().string());
        for (Entity& cell : mEnv->Context.Each<Cell, ResourceInfo>()) {
            const IEliminateView* view = cell.Get<LogicView>().CellView;
            ASSERT_TRUE(view) << cell.Get<CellCfg>().Id;
            EXPECT_TRUE(view->Go()) << cell.Get<CellCfg>().Id;
        }
        CloseLevel();
    }
}

}  // namespace
}  // namespace Tolvar::Eliminate
