/*
 * Makes the scene usable from scripts: vectors, scene objects and their rectangles, components,
 * assets and tweens. BindScene calls the groups in turn, from plain values to the classes that use
 * them. A second type given to Class is its base, and a base is bound before the classes built on
 * it, an order to keep when adding one. Lambdas stand between script and engine where an argument
 * may be left out, a result is returned as a copy or a call needs a fixed form.
 */
#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/animation/Tween.h"
#include "engine/core/Curve.h"
#include "engine/render/Camera.h"
#include "engine/render/Mesh.h"
#include "engine/render/Particles.h"
#include "engine/render/Sprite.h"
#include "engine/render/Text.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "lua/Bindings.h"
#include "lua/LuaEnum.h"
#include "lua/LuaValues.h"

#include <glm/vec2.hpp>
#include <glm/vec4.hpp>

using namespace Engine;

namespace Tolvar {
namespace {

using glm::vec2;
using glm::vec3;
using glm::vec4;

/// A method that reaches through to a value of the object's rectangle.
template <class Get, class Set>
void RectProperty(ScriptClassBinder<SceneObject>& pClass, const char* pName, Get pGet, Set pSet) {
    // std::invoke accepts pointers to methods, so one template serves each pair of getter and
    // setter. Both are captured by value, because the lambdas outlive this call. AddRect is called
    // at each access, for reading too, so no reference to a rectangle is kept in between.
    pClass.Property(
        pName, [pGet](SceneObject& pObject) { return std::invoke(pGet, pObject.AddRect()); },
        [pSet](SceneObject& pObject, vec2 pValue) { std::invoke(pSet, pObject.AddRect(), pValue); });
}

void BindVectors(Script& pScript) {
    pScript.FieldTypes<vec2, vec3, vec4, Curve>();
    // The constructors take plain numbers, one for each field: Vector2 two, Vector3 three, Color
    // four.
    pScript.Class<vec2>("Vector2").Constructor<float, float>().Field("x", &vec2::x).Field("y", &vec2::y);
    pScript.Class<vec3>("Vector3")
        .Constructor<float, float, float>()
        .Field("x", &vec3::x)
        .Field("y", &vec3::y)
        .Field("z", &vec3::z);
    // In glm, r, g, b and a are other names for x, y, z and w of the same vector. A Color thus
    // fits wherever the engine takes a vec4, with red first and alpha last.
    pScript.Class<vec4>("Color")
        .Constructor<float, float, float, float>()
        .Field("r", &vec4::r)
        .Field("g", &vec4::g)
        .Field("b", &vec4::b)
        .Field("a", &vec4::a);
}

void BindSceneObjects(Script& pScript) {
    auto object = pScript.Class<SceneObject>("SceneObject");
    // What is bound with Function needs no object, as in SceneObject.Create("a", parent); a Method
    // gets one first, as in node:Find("b"). LocalPosition and LocalScale return copies, so setting
    // x on the result doesn't move or scale the node; the script has to assign a whole vector.
    object
        .Function("Create", [](std::string pName, SceneObject* pParent) { return SceneObject::Create(pName, pParent); })
        .Function("FindInScene", [](std::string_view pPath) { return Scene::Find(pPath); })
        .Method("Find", [](SceneObject& pObject, std::string_view pPath) { return pObject.Find(pPath); })
        .Method("FindDeep", &SceneObject::FindDeep)
        .Method("Child",
                [](SceneObject& pObject, size_t pIndex) {
                    // Counted from zero, unlike Lua's own lists: of three children Child(0) is the
                    // first, Child(2) the last, and Child(3) gives nil.
                    return pIndex < pObject.Children().size() ? pObject.Children()[pIndex] : nullptr;
                })
        .Method("Destroy",
                [](SceneObject& pObject, std::optional<float> pDelay) { pObject.Destroy(pDelay.value_or(0)); })
        .Method("SetActive", &SceneObject::SetActive)
        .Method("SetParent",
                [](SceneObject& pObject, SceneObject* pParent, std::optional<bool> pKeepWorldPose) {
                    // Without the third argument the world pose is kept; a script that wants the
                    // other behaviour has to pass false.
                    pObject.SetParent(pParent, pKeepWorldPose.value_or(true));
                })
        .Method("SetAsFirstSibling", &SceneObject::SetAsFirstSibling)
        .Method("SetAsLastSibling", &SceneObject::SetAsLastSibling)
        .Method("SetLayerOfTree", &SceneObject::SetLayerOfTree)
        // A component by the name that templates give it: node:Get("Button"). Nil when there is none.
        .Method("Get",
                [](SceneObject& pObject, std::string_view pName) -> Component* {
                    // The return type is written out because component.get() and nullptr are of
                    // different types, from which a lambda can't deduce one.
                    for (const auto& component : pObject.Components()) {
                        // The names must be equal, and kinship doesn't count: Get("Selectable")
                        // passes over a Button, while LuaHelper.GetComponent finds it by that
                        // class.
                        if (component->Type().Name == pName) {
                            return component.get();
                        }
                    }
                    return nullptr;
                })
        .Method("Add",
                [](SceneObject& pObject, std::string_view pName) -> Component* {
                    const ComponentType* type = ComponentType::Find(pName);
                    // An unknown name is an error here, where Get answers with nil. A known one is
                    // added without a look at what the node already has, unlike in
                    // LuaHelper.GetOrCreateComponent.
                    if (!type) {
                        throw ScriptError("there is no component " + std::string(pName));
                    }
                    return &pObject.Add(*type);
                })
        .Field("Name", &SceneObject::Name)
        .Field("Layer", &SceneObject::Layer)
        .Property("ActiveSelf", &SceneObject::ActiveSelf)
        .Property("Active", &SceneObject::Active)
        .Property("InstanceId", &SceneObject::InstanceId)
        .Property("Parent", &SceneObject::Parent)
        .Property("ChildCount", [](const SceneObject& pObject) { return pObject.Children().size(); })
        .Property("Position", &SceneObject::Position, &SceneObject::SetPosition)
        .Property(
            "LocalPosition", [](const SceneObject& pObject) { return vec3(pObject.LocalPosition()); },
            &SceneObject::SetLocalPosition)
        .Property(
            "LocalScale", [](const SceneObject& pObject) { return vec3(pObject.LocalScale()); },
            [](SceneObject& pObject, vec3 pScale) { pObject.SetLocalScale(pScale); })
        .Property("LocalAngles", &SceneObject::LocalAngles, &SceneObject::SetLocalAngles);
    // These appear on the node itself, so a script writes node.SizeDelta = Vector2(100, 40) and
    // never handles the rectangle.
    RectProperty(object, "AnchoredPosition", &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition);
    RectProperty(object, "SizeDelta", &RectTransform::SizeDelta, &RectTransform::SetSizeDelta);
    RectProperty(object, "Pivot", &RectTransform::Pivot, &RectTransform::SetPivot);
    // Both corners are set in one call, so this is a method and not a property.
    object.Method("SetAnchors",
                  [](SceneObject& pObject, vec2 pMin, vec2 pMax) { pObject.AddRect().SetAnchors(pMin, pMax); });
}

/// Gives scripts the classes that windows consist of.
void BindInterface(Script& pScript) {
    // Component, the base named here, is bound by BindComponents just before this function runs.
    // Color and RaycastTarget aren't repeated for the classes below that build on Graphic.
    pScript.Class<Graphic, Component>("Graphic")
        .Field("Color", &Graphic::Color)
        .Field("RaycastTarget", &Graphic::RaycastTarget);
    pScript.Class<Picture, Graphic>("Picture")
        .Field("Sprite", &Picture::Sprite)
        .Field("FillAmount", &Picture::FillAmount)
        .Method("SetNativeSize", &Picture::SetNativeSize);
    pScript.Class<RawPicture, Graphic>("RawPicture").Field("Texture", &RawPicture::Texture);
    // Text looks like a field to scripts, but writing it calls SetText. IsConverted is known to
    // them by the longer name only.
    pScript.Class<Label, Graphic>("Label")
        .Property(
            "Text", [](Label& pLabel) { return pLabel.Text(); }, &Label::SetText)
        .Field("m_enableCompositeEmojiConversion", &Label::IsConverted);
    // Adds nothing of its own; scripts can still use what it has from Graphic and Component.
    pScript.Class<TouchArea, Graphic>("TouchArea");
    pScript.Class<LayoutElement, Component>("LayoutElement")
        .Field("Ignore", &LayoutElement::Ignore)
        .Field("Min", &LayoutElement::Min)
        .Field("Preferred", &LayoutElement::Preferred)
        .Field("Flexible", &LayoutElement::Flexible);
    // Plain fields: writing one calls no method of the group.
    pScript.Class<LayoutGroup, Component>("LayoutGroup")
        .Field("Padding", &LayoutGroup::Padding)
        .Field("Spacing", &LayoutGroup::Spacing)
        .Field("Align", &LayoutGroup::Align)
        .Field("ControlSize", &LayoutGroup::ControlSize)
        .Field("CellSize", &LayoutGroup::CellSize)
        .Field("Columns", &LayoutGroup::Columns);
    pScript.Class<CanvasGroup, Component>("CanvasGroup")
        .Field("Alpha", &CanvasGroup::Alpha)
        .Field("Interactable", &CanvasGroup::Interactable)
        .Field("BlocksRaycasts", &CanvasGroup::BlocksRaycasts);

    // Belongs to a single control; CanvasGroup has a field of the same name for itself.
    pScript.Class<Selectable, Component>("Selectable").Field("Interactable", &Selectable::Interactable);
    // RemoveAllListeners empties the event itself, so it isn't limited to the listeners that the
    // calling script has added.
    pScript.Class<Button, Selectable>("Button")
        .Event("OnClick", &Button::Clicked)
        .Method("RemoveAllListeners", [](Button& pButton) { pButton.Clicked.RemoveAll(); });
    // Writing IsOn calls Set with the new state alone. Slider below does the same with its number.
    pScript.Class<Toggle, Selectable>("Toggle")
        .Event("OnChanged", &Toggle::Changed)
        .Property("IsOn", &Toggle::IsOn, [](Toggle& pToggle, bool pOn) { pToggle.Set(pOn); });
    pScript.Class<Slider, Selectable>("Slider")
        .Event("OnChanged", &Slider::Changed)
        .Property("Value", &Slider::Value, [](Slider& pSlider, float pValue) { pSlider.Set(pValue); });
    // What scripts know as Text is read with Value and written with Set. Changed and Ended are
    // separate events, so a script can follow each change or wait for the end.
    pScript.Class<InputField, Selectable>("InputField")
        .Event("OnChanged", &InputField::Changed)
        .Event("OnEnded", &InputField::Ended)
        .Property(
            "Text", [](InputField& pField) { return pField.Value(); },
            [](InputField& pField, std::string pText) { pField.Set(pText); });
}

void BindRenderers(Script& pScript) {
    // Order and Visible are shared by the classes below that build on Renderer, Canvas among them.
    pScript.Class<Renderer, Component>("Renderer")
        .Field("Order", &Renderer::Order)
        .Field("Visible", &Renderer::Visible);
    // Bound ahead of Canvas, so that scripts have names for the values of ScalingMode.
    BindEnum<Canvas::Scaling>(pScript, "CanvasScaling");
    pScript.Class<Canvas, Renderer>("Canvas")
        .Field("OverrideSorting", &Canvas::OverrideSorting)
        .Field("ScalingMode", &Canvas::ScalingMode)
        .Field("ReferenceSize", &Canvas::ReferenceSize)
        .Field("Match", &Canvas::Match)
        .Field("ScaleFactor", &Canvas::ScaleFactor);
    pScript.Class<SpriteRenderer, Renderer>("SpriteRenderer")
        .Field("Sprite", &SpriteRenderer::Sprite)
        .Field("Color", &SpriteRenderer::Color);
    pScript.Class<MeshRenderer, Renderer>("MeshRenderer").Field("Color", &MeshRenderer::Color);
    pScript.Class<TextRenderer, Renderer>("TextRenderer")
        .Field("Color", &TextRenderer::Color)
        .Property(
            "Text", [](TextRenderer& pText) { return pText.Text(); },
            [](TextRenderer& pText, std::string pValue) { pText.SetText(pValue); });
    // Stop without an argument means Stop(false), so clearing has to be asked for.
    pScript.Class<ParticleSystem, Renderer>("ParticleSystem")
        .Method("Play", [](ParticleSystem& pParticles) { pParticles.Play(); })
        .Method("Stop",
                [](ParticleSystem& pParticles, std::optional<bool> pClear) { pParticles.Stop(pClear.value_or(false)); })
        .Property("IsPlaying", &ParticleSystem::IsPlaying);
    // Main is a function of the class: Camera.Main() needs no camera in hand.
    pScript.Class<Camera, Component>("Camera")
        .Function("Main", &Camera::Main)
        .Field("OrthographicSize", &Camera::OrthographicSize);
}

void BindMovement(Script& pScript) {
    // Play passes on the state's name alone and returns the engine's answer. A script that has to
    // set a number before the clip starts uses LuaHelper.SetAnimatorFloat.
    pScript.Class<Animator, Component>("Animator")
        .Field("Speed", &Animator::Speed)
        .Method("Play", [](Animator& pAnimator, const std::string& pState) { return pAnimator.Play(pState); })
        .Method("SetTrigger", &Animator::SetTrigger)
        .Method("ResetTrigger", &Animator::ResetTrigger);
    pScript.Class<Skeleton, Component>("Skeleton")
        .Field("Speed", &Skeleton::Speed)
        .Method("Play",
                [](Skeleton& pSkeleton, std::string_view pClip, std::optional<bool> pLoop,
                   std::function<void()> pCompleted) {
                    // Without a loop flag the clip isn't looped. C++ wants named options in the
                    // order of their declaration, so Loop has to stay before OnComplete; options
                    // not named keep their defaults.
                    return pSkeleton.Play(pClip, {.Loop = pLoop.value_or(false), .OnComplete = pCompleted});
                })
        .Method("SetSkin", &Skeleton::SetSkin)
        .Method("Length", &Skeleton::Length);
}

void BindComponents(Script& pScript) {
    // Comes before the three calls below, whose classes have Component as their base, directly or
    // through Graphic, Selectable or Renderer.
    pScript.Class<Component>("Component")
        .Property("Owner", [](ObjectOf pComponent) { return pComponent.Object; })  // nil once the owner is destroyed
        .Property("Enabled", &Component::Enabled, &Component::SetEnabled);
    BindInterface(pScript);
    BindRenderers(pScript);
    BindMovement(pScript);
}

void BindPictures(Script& pScript) {
    pScript.Class<Asset>("Asset").Property("Name", &Asset::Name);
    // Sprite and Texture offer scripts no more than the name they have from Asset. They are bound
    // so that a script can take one and put it into a Picture or RawPicture.
    pScript.Class<Sprite, Asset>("Sprite");
    pScript.Class<Texture, Asset>("Texture");
    // Scripts know RawAsset as TextAsset. Its bytes can serve as text because a Lua string may
    // hold any bytes, zeros included.
    pScript.Class<RawAsset, Asset>("TextAsset").ReadOnly("text", &RawAsset::Bytes);
}

void BindTweens(Script& pScript) {
    BindEnum<Ease>(pScript, "Ease");
    // The setters return a new Tween by value, so a script holds an object of its own and can
    // chain calls, as in tween:SetEase(ease):SetDelay(0.5). Flags left out count as false:
    // SetLoops(2) goes without yoyo, and Kill() without completing.
    pScript.Class<Tween>("Tween")
        .Method("SetEase", [](Tween& pTween, Ease pEase) { return Tween(pTween.SetEase(pEase)); })
        .Method("SetDelay", [](Tween& pTween, float pDelay) { return Tween(pTween.SetDelay(pDelay)); })
        .Method("SetLoops",
                [](Tween& pTween, int pCount, std::optional<bool> pYoyo) {
                    return Tween(pTween.SetLoops(pCount, pYoyo.value_or(false)));
                })
        .Method("SetTarget", [](Tween& pTween, SceneObject* pTarget) { return Tween(pTween.SetTarget(pTarget)); })
        .Method("OnComplete",
                [](Tween& pTween, std::function<void()> pCall) { return Tween(pTween.OnComplete(pCall)); })
        .Method("Kill", [](Tween& pTween, std::optional<bool> pComplete) { pTween.Kill(pComplete.value_or(false)); })
        .Property("Active", &Tween::Active);
    // These methods return a Sequence, so further ones can follow. The setters inherited from
    // Tween return a Tween, which has no Append: in a chain, SetEase, SetLoops and the like have
    // to come after the last Append, Join or Insert.
    pScript.Class<Sequence, Tween>("Sequence")
        .Constructor<>()
        .Method("Append", [](Sequence& pSequence, const Tween& pTween) { return Sequence(pSequence.Append(pTween)); })
        .Method("Join", [](Sequence& pSequence, const Tween& pTween) { return Sequence(pSequence.Join(pTween)); })
        .Method("Insert", [](Sequence& pSequence, float pTime,
                             const Tween& pTween) { return Sequence(pSequence.Insert(pTime, pTween)); })
        .Method("AppendInterval",
                [](Sequence& pSequence, float pSeconds) { return Sequence(pSequence.AppendInterval(pSeconds)); })
        .Method("AppendCallback", [](Sequence& pSequence, std::function<void()> pCall) {
            return Sequence(pSequence.AppendCallback(std::move(pCall)));
        });
    pScript.Function("Tweens.Move", &Tweens::Move);
    pScript.Function("Tweens.MoveLocal", &Tweens::MoveLocal);
    pScript.Function("Tweens.Scale", &Tweens::Scale);
    pScript.Function("Tweens.Rotate", &Tweens::Rotate);
    pScript.Function("Tweens.Path", [](SceneObject& pObject, std::vector<vec3> pPoints, float pSeconds,
                                       std::optional<bool> pSmooth, std::optional<bool> pLookAhead) {
        // Without the two flags the path is smooth and doesn't look ahead: Path(node, points, 2)
        // becomes Path(node, points, 2, true, false). The points are a copy made for this call, so
        // they can be moved on.
        return Tweens::Path(pObject, std::move(pPoints), pSeconds, pSmooth.value_or(true), pLookAhead.value_or(false));
    });
    pScript.Function("Tweens.PauseAll", &Tweens::PauseAll);
    pScript.Function("Tweens.ResumeAll", &Tweens::ResumeAll);
    pScript.Function("Tweens.DelayedCall", &Tweens::DelayedCall);
    /// Calls with the eased value from one number to the other.
    pScript.Function("Tweens.Value", [](float pFrom, float pTo, float pSeconds, std::function<void(float)> pSet) {
        // Value is a template, and a script can't choose its type; here it is fixed to float, so
        // scripts can ease single numbers with it but not vectors.
        return Tweens::Value<float>(pFrom, pTo, pSeconds, pSet);
    });
    // Goes by the scene object, while the method Kill of a Tween ends just that tween.
    pScript.Function("Tweens.Kill", [](const SceneObject& pTarget) { Tweens::Kill(pTarget); });
}

}  // namespace

void BindScene(Script& pScript) {
    // Vectors come first, as scene objects and tweens take and return them. Assets come before
    // components, some of which have fields for sprites and textures.
    BindVectors(pScript);
    BindSceneObjects(pScript);
    BindPictures(pScript);
    BindComponents(pScript);
    BindTweens(pScript);
}

}  // namespace Tolvar
