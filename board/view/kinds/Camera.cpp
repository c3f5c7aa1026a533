#include "board/view/EliminatePool.h"
#include "board/view/kinds/GiftView.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/Random.h"
#include "engine/render/Sprite.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

struct CameraLook : KindLook {
    float Camera_CloseDelayTime = 0;
    // Photos; each picture is as likely as its weight says
    std::vector<std::string> PhotoSpriteNames;
    std::vector<int> PhotoSpriteProbabilities;
    glm::vec4 Photo_GenerateColor = glm::vec4(1);  ///< before they are developed
    // Photos come out of the camera, before they fly
    float Photo_Collect1AnimTime = 0;
    float Photo_Collect1Anim_PosY_Unit = 0;  ///< in grids
    Curve Photo_Collect1AnimCurve_PosY, Photo_Collect1ColorCurve;

    void Describe(Engine::Fields& pFields) override {
        KindLook::Describe(pFields);
        LIST_FIELDS(Camera_CloseDelayTime, PhotoSpriteNames, PhotoSpriteProbabilities, Photo_GenerateColor,
                    Photo_Collect1AnimTime, Photo_Collect1Anim_PosY_Unit, Photo_Collect1AnimCurve_PosY,
                    Photo_Collect1ColorCurve);
        pFields.Check(!PhotoSpriteNames.empty() && PhotoSpriteNames.size() == PhotoSpriteProbabilities.size(),
                      "needs one of PhotoSpriteProbabilities for each of PhotoSpriteNames");
    }
};

/// A photo on its way to the goal: it comes out of the camera, and there its colours appear.
class FlyingPhoto final : public GiftView {
public:
    FlyingPhoto(EliminatePool& pPool, const EliPool& pKind) : GiftView(pPool, pKind, "photo") {
        if (const Engine::SceneObject* picture = Find("photo/bgSkin/skin")) {
            mPicture = picture->Get<Engine::SpriteRenderer>();
        }
    }

    void OnSpawn() override {
        GiftView::OnSpawn();
        mDeveloping.Stop();
    }

    /// pSize is what it has in the camera; outside it becomes as large as a cell.
    void Leave(const std::shared_ptr<Engine::Sprite>& pPicture, float pSize, const ViewCmd& pFlight) {
        mSize = pSize;
        if (mPicture) {
            mPicture->Sprite = pPicture;
        }
        const CameraLook& look = Look<CameraLook>();
        mDeveloping.Start(look.Photo_Collect1AnimTime);
        ComeOut({.Duration = look.Photo_Collect1AnimTime,
                 .Move = &look.Photo_Collect1AnimCurve_PosY,
                 .Begin = pFlight.SelfPos,
                 .End = pFlight.SelfPos + glm::vec3(0, look.Photo_Collect1Anim_PosY_Unit * EliSize(), 0)},
                pFlight);
    }

protected:
    void AddTo(SkinPose& pPose, float pDeltaTime) override {
        if (mDeveloping.IsRunning && mPicture) {
            const CameraLook& look = Look<CameraLook>();
            const float time = mDeveloping.Step(pDeltaTime);
            pPose.Scale *= glm::mix(mSize, 1.0f, time);
            mPicture->Color =
                glm::mix(look.Photo_GenerateColor, glm::vec4(1), look.Photo_Collect1ColorCurve.Evaluate(time));
        }
    }

private:
    Engine::SpriteRenderer* mPicture = nullptr;
    ViewTimer mDeveloping;
    float mSize = 1;
};

/// Gives a photo for each hit, and has the next one ready soon after. When no more are wanted it turns away.
class CameraView final : public CellViewBase {
public:
    CameraView(EliminatePool& pPool, const EliPool& pKind)
        : CellViewBase(pPool, pKind), mSkeleton(UseSkeleton("camera")), mSlot(Find("camera/photo")) {}

    void OnSpawn() override {
        CellViewBase::OnSpawn();
        mIsClosing = false;
        TakePhoto();
        Play("idle");
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::CollectGoal) {
            GivePhoto(pCmd);
        } else if (pCmd.Cmd == ViewCmdType::ToClose && !std::exchange(mIsClosing, true)) {
            mPool.After(Look<CameraLook>().Camera_CloseDelayTime, InThisLife([this] {
                            PlaySound(Sound::CameraClose);
                            OnHit();
                            Play("close");
                        }));
        } else {
            CellViewBase::ProcessViewCmd(pCmd);
        }
    }

protected:
    void PlayDestroyEffect(int) override {}  // it flashes with each photo

    void AddTo(SkinPose& pPose, float) override {
        pPose.Offset.y -= (1 - pPose.Scale.y) * EliSize() / 2;  // stands on its ground while it is squeezed
    }

    /// Its photo reaches into the grid above.
    int OwnScreenLayer() const override { return CellViewBase::OwnScreenLayer() + 2 * GetScreenLayerAdjust(); }

private:
    static constexpr int PhotoOrder = 1;  // behind the front, as that in the template

    void TakePhoto() {
        const CameraLook& look = Look<CameraLook>();
        mPhoto = LoadSprite(look.PhotoSpriteNames[Engine::Random::Weighted(look.PhotoSpriteProbabilities)]);
        if (const Engine::SceneObject* picture = Find("camera/photo/bgSkin/skin")) {
            auto& renderer = *picture->Get<Engine::SpriteRenderer>();
            renderer.Sprite = mPhoto;
            renderer.Color = look.Photo_GenerateColor;
        }
    }

    void GivePhoto(const ViewCmd& pCmd) {
        if (!mSlot) {
            CellViewBase::ProcessViewCmd(pCmd);
            return;
        }
        ViewCmd flight = pCmd;
        flight.SelfPos = mSlot->Position();
        auto& photo = mPool.Spawn<FlyingPhoto>(EliPoolEnum::PhotoView);
        photo.SetScreenLayer(OwnScreenLayer() + PhotoOrder);
        photo.Leave(mPhoto, mSlot->LocalScale().x, flight);
        mPool.PlayEffect(EliPoolEnum::CameraCutEffectView, GetPos());
        TakePhoto();
        Play(mIsClosing ? "empty" : "shoot");
    }

    void Play(const char* pClip) {
        if (mSkeleton) {
            mSkeleton->Play(pClip);
        }
    }

    Engine::Skeleton* const mSkeleton;
    Engine::SceneObject* const mSlot;
    std::shared_ptr<Engine::Sprite> mPhoto;  // the next one
    bool mIsClosing = false;
};

std::unique_ptr<CellViewBase> CreateCamera(EliminatePool& pPool, const EliPool& pKind) {
    return pKind.Id == EliPoolEnum::PhotoView ? Make<FlyingPhoto>(pPool, pKind) : Make<CameraView>(pPool, pKind);
}

}  // namespace

const KindView CameraKindView = {.Sounds = {.Click = Sound::CameraClick, .Hit = Sound::CameraCut},
                                 .IsCollected = Collected::ByView,
                                 .Create = CreateCamera,
                                 .Look = Make<CameraLook>};

}  // namespace Tolvar::Eliminate
