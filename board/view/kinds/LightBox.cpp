#include "board/model/components/Obstacles.h"
#include "board/rules/LogicApi.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

/// Shows which colours it still waits for: two of each, across from each other.
class LightBoxView final : public BigCellViewBase {
public:
    using BigCellViewBase::BigCellViewBase;

    void OnInitCompleted(const Entity& pEntity) override {
        BigCellViewBase::OnInitCompleted(pEntity);
        ShowLights();
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        BigCellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            ShowLights();
        }
    }

private:
    void ShowLights() {
        constexpr ColorType Around[] = {ColorType::Color1, ColorType::Color3, ColorType::Color4, ColorType::Color2};
        std::vector<ColorSign> signs;
        for (int i = 0; i < 8; ++i) {
            const float angle = glm::radians(45.0f * static_cast<float>(i));
            if (std::ranges::count(Shown()->Get<LightBoxData>().RemainColors, Around[i % 4]) > i / 4) {
                signs.push_back({Around[i % 4], glm::vec2(std::sin(angle), std::cos(angle)) * 0.67f});
            }
        }
        ShowColors(signs);
    }
};

}  // namespace

const KindView kLightBoxView = {.Create = Make<LightBoxView>};

}  // namespace Tolvar::Eliminate
