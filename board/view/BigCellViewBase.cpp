#include "board/view/BigCellViewBase.h"

#include "board/rules/EliminateConfigs.h"
#include "board/rules/LogicApi.h"
#include "config/tables/Board.h"
#include "engine/render/Sprite.h"
#include "engine/render/Text.h"

#include <glm/trigonometric.hpp>

#include <algorithm>
#include <cmath>

namespace Tolvar::Eliminate {

void BigCellViewBase::OnSpawn() {
    CellViewBase::OnSpawn();
    if (mWanted) {
        mWanted->Owner().SetActive(false);
    }
}

void BigCellViewBase::OnInitCompleted(const Entity& pEntity) {
    Cover(pEntity.Get<BigCell>().GPosLst);
}

void BigCellViewBase::ProcessViewCmd(const ViewCmd& pCmd) {
    CellViewBase::ProcessViewCmd(pCmd);
    if (pCmd.Cmd == ViewCmdType::CellDestroy) {
            if (mWanted) {
            mWanted->Owner().SetActive(false);
        }
    }
}

void BigCellViewBase::ShowWanted(int pCellId, int pCount, float pBelow) {
    if (!Go() || !Env().Config->HasCell(pCellId)) {
        return;
    }
    if (!mWanted) {
        Engine::SceneObject& sign = *Engine::SceneObject::Create("wanted", Go());
        mWanted = &sign.Add<Engine::SpriteRenderer>();
        Engine::SceneObject& count = *Engine::SceneObject::Create("count", &sign);
        count.SetLocalPosition({1.2f, 0, 0});
        mCount = &count.Add<Engine::TextRenderer>();
        mCount->Style.Size = 1;
    }
    mWanted->Sprite = LoadSprite(Env().Config->GetCell(pCellId).SpriteName);
    mWanted->Order = Scheme().ScreenLayer + 3;
    mCount->Order = mWanted->Order + 1;
    mCount->SetText(pCount > 0 ? std::to_string(pCount) : "");
    Engine::SceneObject& sign = mWanted->Owner();
    sign.SetPosition(GetPos() + EliSize() * (pCount > 0 ? glm::vec3(-0.4f, 0, 0) : glm::vec3(0, -pBelow, 0)));
    sign.SetAngles(glm::vec3(0));
    sign.SetLocalScale(0.7f * EliScale() / Go()->LocalScale().x);
    sign.SetActive(true);
}

void BigCellViewBase::Cover(const std::vector<GridPosition>& pGrids) {
    auto* picture = Skin() ? Skin()->Get<Engine::SpriteRenderer>() : nullptr;
    if (pGrids.empty() || !picture || !picture->Sprite) {
        return;
    }
    constexpr float kGrid = 1.28f;
    const auto [left, right] = std::ranges::minmax(pGrids, {}, &GridPosition::Column);
    const auto [bottom, top] = std::ranges::minmax(pGrids, {}, &GridPosition::Row);
    const glm::vec2 place(right.Column - left.Column + 1, top.Row - bottom.Row + 1);
    glm::vec2 own = picture->Sprite->Size() * (mSkinScale / kGrid);
    float angle = 0;
    if (own.y > own.x) {  // grows from its first grid to its last
        const GridPosition way = pGrids.back() - pGrids.front();
        angle = glm::degrees(std::atan2(static_cast<float>(way.Row), static_cast<float>(way.Column))) - 90;
    } else if (own.x > own.y && place.y > place.x) {
        angle = -90;
    }
    SetRotation({0, 0, angle});
    if ((own.x > own.y) != (place.x > place.y)) {
        std::swap(own.x, own.y);
    }
    SetScale(std::min(place.x / own.x, place.y / own.y));
}

}  // namespace Tolvar::Eliminate
