/*
 * Shows a tank of up to six jellyfish and flies them out one at a time. Commands come in through
 * ProcessViewCmd; LetOut takes the next fish from the tank, and Fly leads it through rising,
 * diving and the way to the goal, each arrival starting the next stage. AddTo drives all of it
 * once a frame: the fade between colours, the gliding to new places and the flights. The fish
 * still in the tank are the last mCount of mFish, and many loops rely on that. Fish that have left
 * return to the tank in OnDespawn, so that the pooled view can be used again.
 */
#include "board/model/components/Cells.h"
#include "board/model/components/Obstacles.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/CameraViewController.h"
#include "board/view/EffectView.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/core/Random.h"
#include "engine/render/Sprite.h"
#include "ids/SoundIds.h"

#include <glm/trigonometric.hpp>

#include <array>
#include <cmath>

namespace Tolvar::Eliminate {
namespace {

/// Heights and places are units of the board from the tank's middle.
struct JellyFishLook : KindLook {
    float AlphaChangeTime = 0, AlphaEndValue = 0;  ///< out and in again, when the colour changes
    float MoveTime = 0;                            ///< to other places in the tank
    float RotationSpeed = 0;                       ///< degrees a second, towards where one flies
    float LayerChangeHeight = 0;                   ///< out of the tank
    std::array<float, 6> WaterHeights = {};        ///< by how many are left

    // The offset of the first stage is a height above the tank's middle, of which only y is used;
    // that of the second is counted from where the fish is by then.
    struct Stage : FlyBev1Config {
        float DelayTime = 0, Time = 0;
        glm::vec2 PosOffset = glm::vec2(0);
        FIELDS_AND(FlyBev1Config, DelayTime, Time, PosOffset)
    };
    Stage CollectStage1, CollectStage2;  ///< up to a height, and a way from there; then to the goal
    ThrowBevConfig CollectStage3;
    OVERRIDE_FIELDS_AND(KindLook, AlphaChangeTime, AlphaEndValue, MoveTime, RotationSpeed, LayerChangeHeight,
                        WaterHeights, CollectStage1, CollectStage2, CollectStage3)

    float LeapTime() const {
        // The time from leaving the tank to the start of the way to the goal; LetOut uses it to
        // keep the view long enough.
        return CollectStage1.DelayTime + CollectStage1.Time + CollectStage2.DelayTime + CollectStage2.Time;
    }
};

// Also the number of rows and columns in Slots and of entries in WaterHeights.
constexpr size_t Most = 6;

// X and Y are local to the tank's root, the angle is in degrees.
struct Slot {
    float X, Y, Angle;
};
/// Where they swim, by how many are left. The first ones have gone.
constexpr std::array<std::array<Slot, Most>, Most> Slots = {{
    {{{}, {}, {}, {}, {}, {-0.051f, -0.36f, 1.014f}}},
    {{{}, {}, {}, {}, {-0.767f, -0.39f, -0.012f}, {0.659f, -0.39f, 1.014f}}},
    {{{}, {}, {}, {-0.071f, 0.12f, 1.915f}, {-0.767f, -0.669f, -0.012f}, {0.659f, -0.669f, 1.014f}}},
    {{{}, {}, {-0.66f, 0.155f, 4.568f}, {0.63f, 0.155f, 1.915f}, {-0.66f, -0.751f, -0.012f}, {0.63f, -0.751f, 1.014f}}},
    {{{},
      {0.748f, 0.169f, -2.26f},
      {-0.812f, 0.189f, 6.56f},
      {-0.028f, -0.506f, 0},
      {-0.955f, -0.76f, -0.012f},
      {0.951f, -0.76f, 2.074f}}},
    {{{-0.028f, 0.384f, 5.06f},
      {0.98f, 0.2f, -9.19f},
      {-1, 0.2f, 8.16f},
      {-0.028f, -0.599f, 0},
      {-0.981f, -0.76f, -4.95f},
      {0.97f, -0.76f, 2.5f}}},
}};

/// Small jellyfish in a tank, all in the colour that they wait for. Every hit lets one out.
class JellyFishView final : public BigCellViewBase {
public:
    JellyFishView(EliminatePool& pPool, const EliPool& pKind)
        : BigCellViewBase(pPool, pKind),
          mBack(Find<Engine::Skeleton>("root/b")),
          mFront(Find<Engine::Skeleton>("root/f")) {
        // Nodes m1 to m6 become mFish[0] to mFish[5]. The callbacks keep a reference to their
        // fish, which holds because mFish lies inside the view and never changes its size.
        for (size_t i = 0; Go() && i < Most; ++i) {
            Fish& fish = mFish[i];
            fish.Node = Find("root/m" + std::to_string(i + 1));
            fish.Body = fish.Node->Find<Engine::Skeleton>("skeletal");
            fish.Shadow = fish.Node->Find<Engine::SpriteRenderer>("shadow");
            fish.Shadow->Sprite = LoadSprite(Scheme().ShadowSprite);
            fish.Flight.OnFlyBeginEvent = [this, &fish] { BeginStage(fish); };
            fish.Flight.OnUpdatePositionEvent = [this, &fish](const glm::vec3& pPosition) { Move(fish, pPosition); };
            fish.Flight.OnApplyHeightChangeEvent = [this, &fish](const LightSimulator& pLight, float) {
                ApplyHeight(fish, pLight);
            };
            fish.Flight.OnFlyArrivedEvent = [this, &fish] { Fly(fish, fish.Stage + 1); };
        }
        UseSkin(Find("root"));
    }

    void OnSpawn() override {
        BigCellViewBase::OnSpawn();
        mNextColor = ColorType::None;
        mFading.Stop();
        mAlpha = 1;
        if (Go()) {
            SetTankActive(true);
            // A full tank until OnInitCompleted brings the real count.
            ShowCount(Most);
        }
    }

    void OnDespawn() override {
        for (Fish& fish : mFish) {
            // Those that have arrived count too: their stage stays Arrived until they are put
            // back.
            if (fish.Stage != InTank) {
                PutBack(fish);
            }
        }
        UseSkin(Find("root"));
        BigCellViewBase::OnDespawn();
    }

    void OnInitCompleted(const Entity& pEntity) override {
        // Before ShowCount, while mCount is still six from OnSpawn, so that every fish gets the
        // colour.
        SetColor(pEntity.Get<JellyFishData>().Color);
        if (Go()) {
            // At least 1, because ShowCount reads row pCount - 1 of Slots, and at most the six
            // fish there are.
            ShowCount(static_cast<size_t>(std::clamp(pEntity.Get<Hp>().Value, 1, static_cast<int>(Most))));
        }
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        switch (pCmd.Cmd) {
            case ViewCmdType::CollectGoal:
                if (mCount > 0 && Go()) {
                    LetOut(pCmd);
                } else {
                    // With no fish left to fly there, the goal is told at once, so that its count
                    // doesn't wait for an arrival.
                    Env().ViewApi->RefreshGoal(pCmd.GoalId, -1);
                }
                break;
            case ViewCmdType::OnHpChanged: PlayHit(static_cast<size_t>(pCmd.CurHp)); break;
            case ViewCmdType::ChangeColor:
                mNextColor = pCmd.TargetColor;
                // Only fades out here; StepFade changes the colour when the fade has ended.
                Fade(Look<JellyFishLook>().AlphaEndValue);
                break;
            case ViewCmdType::CellDestroy:
                // The rest leave before the tank is hidden. They fly on their own nodes, outside
                // the two tank layers.
                LetOutAllBut(0);
                SetTankActive(false);
                mPool.PlayEffect(EliPoolEnum::JellyFishDestroyEffectView, GetPos());
                PlaySound(Sound::JellyFishDestroy);
                break;
            default: BigCellViewBase::ProcessViewCmd(pCmd);
        }
    }

protected:
    /// Lower tanks lie in front.
    int OwnScreenLayer() const override { return BigCellViewBase::OwnScreenLayer() - GetGridPos().Row; }

    void AddTo(SkinPose& pPose, float pDeltaTime) override {
        if (mFading.IsRunning) {
            StepFade(pDeltaTime);
        }
        // Multiplied, so that the fade adds to whatever alpha the pose already has.
        pPose.Color.a *= mAlpha;
        for (Fish& fish : mFish) {
            if (fish.Gliding.IsRunning) {
                Glide(fish, pDeltaTime);
            }
            if (fish.Stage != InTank) {
                // Set before the flight is updated, because Move uses it up in that call.
                fish.Turn = Look<JellyFishLook>().RotationSpeed * pDeltaTime;
                fish.Flight.OnEngineUpdate(pDeltaTime);
            }
        }
    }

private:
    // The order matters: an arrival goes on to the stage plus one, and BeginStage picks its clip
    // by the number.
    enum Stage { InTank, Rising, Diving, ToGoal, Arrived };

    struct Fish {
        Engine::SceneObject* Node = nullptr;
        Engine::Skeleton* Body = nullptr;
        Engine::SpriteRenderer* Shadow = nullptr;
        Slot Begin = {}, End = {};
        ViewTimer Gliding;

        int Stage = InTank;
        ThrowBev Flight;
        float Turn = 0;   // that it may make in this frame
        float Water = 0;  // the surface, until it has come through
        EffectViewBase* Glow = nullptr;
        glm::vec3 Goal = glm::vec3(0);
        float GoalTime = 0;
        int GoalId = 0;  // 0 when nobody counts it
    };

    // ---- The tank

    void SetTankActive(bool pActive) {
        for (Engine::Skeleton* layer : {mBack, mFront}) {
            if (layer) {
                layer->Owner().SetActive(pActive);
            }
        }
    }

    static std::string Level(size_t pCount) { return "lv" + std::to_string(pCount); }

    void ShowCount(size_t pCount) {
        mCount = pCount;
        for (size_t i = 0; i < Most; ++i) {
            Fish& fish = mFish[i];
            // With three left, mFish[3] to mFish[5] are shown, in the places of row 2. The count
            // must be 1 to 6.
            fish.Node->SetActive(i >= Most - pCount);
            fish.Gliding.Stop();
            fish.Shadow->Visible = false;
            Place(fish, Slots[pCount - 1][i]);
            Idle(fish);
        }
        PlayInTurn(mBack, {Level(pCount)});
        PlayInTurn(mFront, {Level(pCount)});
    }

    void PlayHit(size_t pCount) {
        // Fish that a goal command has already let out are no longer in mCount, so only those
        // still above the new count leave here, uncounted by any goal.
        LetOutAllBut(pCount);
        for (Engine::Skeleton* layer : {mBack, mFront}) {
            // At two left, this plays "lv3_to_lv2" and then "lv2".
            PlayInTurn(layer, {Level(pCount + 1) + "_to_" + Level(pCount), Level(pCount)});
        }
        // Starts behind those that have just left, so their flight clips aren't replaced. With
        // none left the loop doesn't run, and row pCount - 1 is never read for 0.
        for (size_t i = Most - mCount; i < Most && Go(); ++i) {
            Fish& fish = mFish[i];
            fish.Body->Play("hit", {.OnComplete = [&fish] { Idle(fish); }});
            // The angle is brought to between -180 and 180, so that the fish doesn't whirl around.
            // 355 becomes -5, and gliding to 1.014 then turns it about 6 degrees instead of 354.
            fish.Begin = {fish.Node->LocalPosition().x, fish.Node->LocalPosition().y,
                          std::remainder(fish.Node->LocalAngles().z, 360.0f)};
            fish.End = Slots[pCount - 1][i];
            fish.Gliding.Start(Look<JellyFishLook>().MoveTime);
        }
        PlaySound(Sound::JellyFishCrush);
    }

    static void Idle(Fish& pFish) {
        // Each clip picks the next when it ends, so the fish keeps idling until something else is
        // played on it.
        pFish.Body->Play("idle" + std::to_string(Engine::Random::Range(1, 7)),
                         {.OnComplete = [&pFish] { Idle(pFish); }});
    }
    static void Place(Fish& pFish, const Slot& pSlot) {
        pFish.Node->SetLocalPosition({pSlot.X, pSlot.Y, 0});
        pFish.Node->SetLocalAngles({0, 0, pSlot.Angle});
    }
    static void Glide(Fish& pFish, float pDeltaTime) {
        const float time = pFish.Gliding.Step(pDeltaTime);
        const auto &from = pFish.Begin, &to = pFish.End;
        // The place moves evenly, while the turn starts and ends gently: after a quarter of the
        // time 0.156 of it is done, after half of it 0.5.
        Place(pFish, {std::lerp(from.X, to.X, time), std::lerp(from.Y, to.Y, time),
                      std::lerp(from.Angle, to.Angle, time * time * (3 - 2 * time))});
    }

    // ---- Colours

    void SetColor(ColorType pColor) {
        static const std::array<const char*, 6> sSkins = {"", "red", "yellow", "blue", "green", "purple"};
        const auto color = static_cast<size_t>(pColor);
        // Zero and numbers beyond the table leave the skins as they are.
        if (!Go() || color == 0 || color >= sSkins.size()) {
            return;
        }
        mBack->SetSkin(sSkins[color]);
        mFront->SetSkin(sSkins[color]);
        // Only those in the tank; a fish on its way keeps the colour it left with.
        for (size_t i = Most - mCount; i < Most; ++i) {
            mFish[i].Body->SetSkin(sSkins[color]);
        }
    }

    void Fade(float pAlpha) {
        // From the present alpha, so that a change in the middle of a fade doesn't jump.
        mFadeBegin = mAlpha;
        mFadeEnd = pAlpha;
        mFading.Start(Look<JellyFishLook>().AlphaChangeTime);
    }
    void StepFade(float pDeltaTime) {
        mAlpha = std::lerp(mFadeBegin, mFadeEnd, mFading.Step(pDeltaTime));
        // The fade out has ended, so the colour changes while the tank is at its faintest. Taking
        // mNextColor out makes the end of the fade back in do nothing.
        if (!mFading.IsRunning && mNextColor != ColorType::None) {
            SetColor(std::exchange(mNextColor, ColorType::None));
            Fade(1);
        }
    }

    // ---- On their way to the goal

    /// Jellyfish get out without a goal, too.
    void LetOutAllBut(size_t pCount) {
        // LetOut lowers mCount, which ends the loop.
        while (mCount > pCount && Go()) {
            LetOut({.Cmd = ViewCmdType::CollectGoal});
        }
    }

    void LetOut(const ViewCmd& pCmd) {
        const auto& look = Look<JellyFishLook>();
        // The first one still in the tank. With three left it is mFish[3]; mCount then becomes 2,
        // and the water height below is the one for two left. mCount must be above 0.
        Fish& fish = mFish[Most - mCount];
        --mCount;
        fish.GoalId = pCmd.GoalId;
        fish.Goal = pCmd.TargetPos;
        fish.GoalTime = pCmd.Duration;
        fish.Water = GetPos().y + look.WaterHeights[mCount] * EliScale();
        fish.Gliding.Stop();
        fish.Node->SetParent(Go());  // it no longer shakes with the tank
        UseSkin(Skin());
        // It may leave in the middle of a colour fade, and has to fly fully visible.
        fish.Body->SetColor(glm::vec4(1));
        fish.Body->SetOrder(Scheme().ScreenLayer);
        Hold(fish.Glow, EliPoolEnum::JellyFishCollectEffectView, fish.Node->Position());
        if (fish.Glow) {
            fish.Glow->SetParent(fish.Node);
        }
        // The last one goes to the top at once; the others do so at LayerChangeHeight, or at the
        // latest when they dive.
        if (mCount == 0) {
            BringToTop(fish);
        }
        Fly(fish, Rising);
        // The flights are stepped by AddTo, so the view has to outlast them. Leaps of 1.2 seconds
        // and a goal time of 0.8 make 2.5 with the half second to spare.
        StayFor(look.LeapTime() + fish.GoalTime + 0.5f);
    }

    void Fly(Fish& pFish, int pStage) {
        const auto& look = Look<JellyFishLook>();
        const glm::vec3 begin = pFish.Node->Position();
        const auto leap = [&](const JellyFishLook::Stage& pLook, const glm::vec3& pEnd) {
            // The control point lies halfway, so it adds no bend to the leap.
            pFish.Flight.Throw(pLook, begin, (begin + pEnd) * 0.5f, pEnd, pLook.Time, pLook.DelayTime);
        };
        // Set before the throw, because BeginStage reads it when the flight begins.
        pFish.Stage = pStage;
        if (pStage == Rising) {
            leap(look.CollectStage1, {begin.x, GetPos().y + look.CollectStage1.PosOffset.y * EliScale(), begin.z});
        } else if (pStage == Diving) {
            BringToTop(pFish);
            leap(look.CollectStage2, begin + glm::vec3(look.CollectStage2.PosOffset, 0) * EliScale());
        } else if (pStage == ToGoal && pFish.GoalId != 0) {
            const float bend = look.CollectStage3.FlyCtrlPointYOffset;
            // The bend is put either above the start or below the goal, at random, so that the
            // fish don't all take the same way.
            const glm::vec3 ctrl =
                Engine::Random::Range(0, 2) ? begin + glm::vec3(0, bend, 0) : pFish.Goal - glm::vec3(0, bend, 0);
            pFish.Flight.Throw(look.CollectStage3, begin, ctrl, pFish.Goal, pFish.GoalTime);
        } else {
            // Reached from the goal, or straight after diving when there is no goal. The id is
            // taken out as it is used, so one fish lowers the goal only once.
            pFish.Stage = Arrived;
            End(pFish.Glow);
            pFish.Node->SetActive(false);
            if (const int goal = std::exchange(pFish.GoalId, 0)) {
                Env().ViewApi->RefreshGoal(goal, -1);
            }
        }
    }

    void BeginStage(Fish& pFish) {
        static const std::array<const char*, 4> sClips = {"", "collect_up", "collect_down", "collect_flyidle"};
        // Only stages that are thrown get here, so the index is 1 to 3.
        pFish.Body->Play(sClips[static_cast<size_t>(pFish.Stage)], pFish.Stage != Diving);
        pFish.Shadow->Visible = pFish.Stage == ToGoal;
    }

    void Move(Fish& pFish, const glm::vec3& pPosition) {
        const glm::vec3 before = pFish.Node->Position();
        pFish.Node->SetPosition(pPosition);
        if (pFish.Stage == Rising) {
            // Compares the heights before and after the step, so that a fast fish can't skip the
            // surface: from 1.9 to 2.1 it crosses water at 2.
            if (before.y <= pFish.Water && pFish.Water <= pPosition.y) {
                pFish.Water = std::numeric_limits<float>::lowest();  // it may sink into it again
                mPool.PlayEffect(EliPoolEnum::JellyFishFlyEffectView, pPosition);
                PlaySound(Sound::JellyFishFly);
            }
            const float top = GetPos().y + Look<JellyFishLook>().LayerChangeHeight * EliScale();
            if (before.y <= top && top <= pPosition.y) {
                BringToTop(pFish);
            }
        } else if (pFish.Stage == ToGoal && pPosition != before) {
            const glm::vec3 way = pPosition - before;
            const float angle = pFish.Node->LocalAngles().z;
            // The picture points up at angle 0, hence the 90 degrees. Flying to the right from
            // angle 0 leaves -90 to turn; with a Turn of 6 this frame makes -6 of it. The
            // remainder picks the shorter way round.
            const float rest = std::remainder(glm::degrees(std::atan2(way.y, way.x)) - 90 - angle, 360.0f);
            pFish.Node->SetLocalAngles({0, 0, angle + std::clamp(rest, -pFish.Turn, pFish.Turn)});
        }
    }

    void ApplyHeight(Fish& pFish, const LightSimulator& pLight) const {
        pFish.Node->SetLocalScale(pLight.SkinScale);
        // The shadow hangs below the scaled node, so its own scale has to be divided out: 1.5 on a
        // skin of 2 becomes 0.75.
        pFish.Shadow->Owner().SetLocalScale(pLight.ShadowScale / pLight.SkinScale);
        pFish.Shadow->Owner().SetPosition(pFish.Node->Position() + pLight.ShadowOffset * EliScale());
        pFish.Shadow->Color = {0, 0, 0, pLight.ShadowAlpha};
    }

    void BringToTop(Fish& pFish) {
        const int layer = Scheme().ScreenLayer + EliminateConst::MinGoalCollectionLayer;
        pFish.Body->SetOrder(layer);
        // One below the body, so that the fish covers its own shadow.
        pFish.Shadow->Order = layer - 1;
        pFish.Node->SetLayerOfTree(CameraViewController::AboveUiLayer);
        LeaveBoard(pFish.Node);
    }

    void PutBack(Fish& pFish) {
        // Undoes what LetOut and BringToTop changed. The place, the angle and whether the node is
        // active are left to ShowCount at the next spawn.
        End(pFish.Glow);
        pFish.Flight.Reset();
        pFish.Stage = InTank;
        pFish.Body->SetOrder(0);
        pFish.Shadow->Visible = false;
        pFish.Node->SetLayerOfTree(0);
        pFish.Node->SetParent(Find("root"), false);
        pFish.Node->SetLocalScale(1);
    }

    Engine::Skeleton* const mBack;
    Engine::Skeleton* const mFront;
    std::array<Fish, Most> mFish;
    size_t mCount = Most;  // in the tank
    ColorType mNextColor = ColorType::None;
    ViewTimer mFading;
    float mAlpha = 1, mFadeBegin = 1, mFadeEnd = 1;
};

}  // namespace

// The view tells the goal itself, when a fish arrives in Fly.
const KindView JellyFishKindView = {.Sounds = {.Click = Sound::JellyfishClick},
                                    .IsCollected = Collected::ByView,
                                    .Create = Make<JellyFishView>,
                                    .Look = Make<JellyFishLook>};

}  // namespace Tolvar::Eliminate
