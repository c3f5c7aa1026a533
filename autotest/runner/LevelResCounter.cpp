/*
 * Keeps, for each pool id, the highest number of pictures seen lent out at one moment, and writes
 * these peaks as JSON. Look samples the view's pool and raises the values in mMost; Save sorts
 * them into view and effect data by the two pool tables and empties mMost. Save therefore has to
 * come between the last sample of one level and the first of the next.
 */
#include "autotest/runner/LevelResCounter.h"

#include "board/pipeline/EliPoolEnum.h"
#include "board/pipeline/LevelResData.pb.h"
#include "board/view/BoardView.h"
#include "engine/core/Files.h"
#include "level/EliminateModule.h"

#include <google/protobuf/util/json_util.h>

namespace Tolvar::AutoTestNew::AutoTest {

void LevelResCounter::Look() {
    for (const auto& [pool, count] : EliminateModule::Instance().View->GetPool().CountLent()) {
        // A new id starts at 0; samples of 3, 7 and 5 leave 7.
        mMost[pool] = std::max(mMost[pool], count);
    }
}

bool LevelResCounter::Save(const std::filesystem::path& pFolder, int pLevel, int pEditorLevel) {
    constexpr int FirstObstacle = 20'000;  // all levels have what lies below
    Eliminate::Files::LevelSpecialResData list;
    list.set_level(pLevel);
    const auto add = [this](const auto& pPools, auto& pCounts) {
        for (const Eliminate::EliPool& pool : pPools) {
            const auto most = mMost.find(pool.Id);
            if (pool.Id >= FirstObstacle && most != mMost.end() && most->second > 0) {
                auto& count = *pCounts.Add();
                count.set_key(pool.Id);
                count.set_value(most->second);
            }
        }
    };
    add(Eliminate::ViewPools, *list.mutable_viewdata());
    add(Eliminate::EffectPools, *list.mutable_effectdata());
    // Emptied before the write, so a failed one loses the counts too.
    mMost.clear();

    std::string text, number = std::to_string(pEditorLevel);
    google::protobuf::util::JsonPrintOptions options;
    options.add_whitespace = true;
    const auto result = google::protobuf::util::MessageToJsonString(list, &text, options);
    // 7 becomes "007" and 1234 stays; without the check the unsigned difference would wrap.
    number.insert(0, number.size() < 3 ? 3 - number.size() : 0, '0');
    return result.ok() && Engine::WriteFile(pFolder / ("SpecialResConfig_" + number + ".json"), text);
}

}  // namespace Tolvar::AutoTestNew::AutoTest
