/*
 * Shows a coin that lies still on the board and turns while it flies to its goal. CoinView loads
 * the frames once when it is built, Turn plays them round after round, and AddTo moves that
 * animation on. CoinLook sets the speed.
 */
#include "board/view/CellViewBase.h"
#include "board/view/FrameAnimView.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/core/Random.h"
#include "engine/render/Sprite.h"
#include "ids/SoundIds.h"

using Engine::Random;

namespace Tolvar::Eliminate {
namespace {

struct CoinLook : KindLook {
    float CoinAnimSpeed = 1;  ///< 0 for one that doesn't turn
    OVERRIDE_FIELDS_AND(KindLook, CoinAnimSpeed)
};

/// It turns on its way to the goal.
class CoinView final : public CellViewBase {
public:
    CoinView(EliminatePool& pPool, const EliPool& pKind) : CellViewBase(pPool, pKind) {
        if (auto* skin = Skin() ? Skin()->Get<Engine::SpriteRenderer>() : nullptr) {
            FrameAnimView::Frames frames;
            // The name has a fixed "0" before the number, so this fits frames 1 to 9 only.
            for (int i = 1; i <= FrameCount; ++i) {
                frames.push_back(LoadSprite("sprite_elicell_coin_0" + std::to_string(i)));
            }
            mTurning.emplace(*skin, std::move(frames));
        }
    }

    void OnSpawn() override {
        mSkinScale = LightSimulator::CellSkinScale;
        CellViewBase::OnSpawn();
        if (mTurning) {
            // Ends the turning from an earlier use before the still picture is set below.
            mTurning->Reset();
        }
        SetSprite(Scheme().SpriteName);
    }

protected:
    void OnCollectGoalBegin() override {
        mSkinScale = LightSimulator::CellSkinScale * 0.85f;
        PlaySound(Random::Range(Sound::CoinAppear_01, Sound::CoinAppear_03 + 1));
        Turn();
    }
    void OnCollectGoalEnd() override {
        PlaySound(Random::Range(Sound::CoinCollected_01, Sound::CoinCollected_03 + 1));
        CellViewBase::OnCollectGoalEnd();
    }
    void AddTo(SkinPose&, float pDeltaTime) override {
        if (mTurning) {
            mTurning->OnEngineUpdate(pDeltaTime);
        }
    }

private:
    static constexpr int FrameCount = 9;

    // Plays one round and calls itself when that ends, reading the speed anew each time. At speed
    // 1 a round takes 9 * 0.033 = 0.297 seconds, at speed 2 half of that. A speed of 0 stops here,
    // before the division.
    void Turn() {
        if (const float speed = Look<CoinLook>().CoinAnimSpeed; mTurning && speed > 0) {
            mTurning->PlayFrameAnim(FrameCount * 0.033f / speed, [this] { Turn(); });
        }
    }

    std::optional<FrameAnimView> mTurning;
};

}  // namespace

const KindView CoinKindView = {.Sounds = {.Click = Sound::CoinClick}, .Create = Make<CoinView>, .Look = Make<CoinLook>};

}  // namespace Tolvar::Eliminate
