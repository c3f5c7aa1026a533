/*
 * Registers functions under LuaHelper with which scripts look up and add components, copy and
 * release nodes, run code over several frames and ask for the device's language. BindObjectHelpers
 * calls the groups in turn and ends with a piece of Lua that adds LuaTableToDict to the same
 * table. GetComponent and GetOrCreateComponent share one search, FindComponent, which looks at a
 * single node and not at its children.
 */
#include "engine/animation/Animator.h"
#include "engine/async/Wait.h"
#include "engine/core/Device.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Templates.h"
#include "engine/script/ScriptType.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "framework/core/ZelDriver.h"
#include "lua/Bindings.h"
#include "lua/LuaValues.h"
#include "resources/IResService.h"

using namespace Engine;

namespace Tolvar {
namespace {

// ---- Components, by the classes that scripts name: LuaHelper.GetComponent(node, Button, "bar/close")

Component* FindComponent(const SceneObject& pObject, ScriptType pType) {
    for (const auto& component : pObject.Components()) {
        // Through a reference typeid gives the class the object was made as. A request for a base
        // class therefore finds a derived part too, and the first match in the node's own order
        // wins.
        const Component& part = *component;
        if (pType.IsBaseOf(typeid(part))) {
            return component.get();
        }
    }
    return nullptr;
}

Component* GetComponent(ObjectOf pOwner, ScriptType pType, std::optional<std::string> pPath) {
    // No path or an empty one means the owner itself. With "bar/close" the search moves to that
    // node, and if Find gives null, so does this function; it doesn't fall back to the owner.
    const SceneObject* node = pOwner.Object && pPath && !pPath->empty() ? pOwner.Object->Find(*pPath) : pOwner.Object;
    return node ? FindComponent(*node, pType) : nullptr;
}

Component* GetOrCreateComponent(ObjectOf pOwner, ScriptType pType) {
    if (!pOwner.Object) {
        return nullptr;
    }
    // A part that already fits is handed back, so repeated calls don't pile up components.
    if (Component* found = FindComponent(*pOwner.Object, pType)) {
        return found;
    }
    // Templates know three of them by shorter names.
    static const std::map<std::string, std::string> sShort = {
        {"SpriteRenderer", "Sprite"}, {"TextRenderer", "Text"}, {"ParticleSystem", "Particles"}};
    // SpriteRenderer is looked up as Sprite; a name that isn't in the map, such as Button, is
    // looked up as it stands.
    const auto found = sShort.find(pType.Name());
    const ComponentType* type = ComponentType::Find(found == sShort.end() ? pType.Name() : found->second);
    // The sample only shows which class stands behind the template name and is dropped on return.
    // An unknown name or an unrelated class raises the error before the node is touched.
    const std::unique_ptr<Component> sample = type ? type->Create() : nullptr;
    if (!sample || !pType.IsBaseOf(typeid(*sample))) {
        throw ScriptError("there is no component " + pType.Name());
    }
    return &pOwner.Object->Add(*type);
}

void BindSearches(Script& pScript) {
    pScript.Function("LuaHelper.GetComponent", &GetComponent);
    pScript.Function("LuaHelper.GetOrCreateComponent", &GetOrCreateComponent);
    pScript.Function("LuaHelper.GetSpriteRenderersInChildren", [](const SceneObject& pNode, bool pInactiveToo) {
        return pNode.GetAllInChildren<SpriteRenderer>(pInactiveToo);
    });
    pScript.Function("LuaHelper.IsInstanceOfType",
                     [](ScriptType pType, ScriptType pObject) { return pObject.IsA(pType); });
    for (const char* name : {"LuaHelper.IsNullBySceneObject", "LuaHelper.IsNullByTransform"}) {
        pScript.Function(name, [](ScriptType pObject) { return !pObject; });
    }
}

// ---- Objects

/// Copies a node where it stands; the object of a component is shown in the middle of its new root.
SceneObject* CloneSceneObject(ObjectOf pSource, ObjectOf pRoot, const std::string& pName) {
    if (!pSource.Object) {
        return nullptr;
    }
    SceneObject* copy = Templates::Copy(*pSource.Object, pRoot.Object);
    copy->Name = pName;
    // A source given as a node passes on its Position, not its local one, so the copy stays in
    // place under another root. Its angles become zero.
    if (!pSource.IsComponent) {
        copy->SetLocalAngles({0, 0, 0});
        copy->SetPosition(pSource.Object->Position());
        return copy;
    }
    // A copy made from a component is switched on even if its source was off. Without a root, its
    // position and scale stay as Templates::Copy left them.
    copy->SetActive(true);
    if (pRoot.Object) {
        copy->SetLocalPosition({0, 0, 0});
        copy->SetLocalScale(1);
    }
    return copy;
}

Task<> EachFrame(int pCount, std::function<void()> pFunction) {
    // The coroutine keeps its own copies of both parameters across the waits. A count of 3 calls
    // the function in the next three frames, not at once; zero or less never calls it.
    for (; pCount > 0; --pCount) {
        co_await NextFrame();
        pFunction();
    }
}

void BindObjects(Script& pScript) {
    pScript.Function("LuaHelper.CloneSceneObject", &CloneSceneObject);
    pScript.Function("LuaHelper.SetTfActive", [](ObjectOf pOwner, bool pActive) {
        if (pOwner.Object) {
            pOwner.Object->SetActive(pActive);
        }
    });
    pScript.Function("LuaHelper.DestroyInstance", [](SceneObject* pInstance) {
        ZelFramework::Core::ZelDriver::GlobalResSvc->ReleaseInstance(pInstance);
    });
    pScript.Function("LuaHelper.ExecPerFrame", [](int pCount, std::function<void()> pFunction, SceneObject* pNode) {
        // The routine runs on the node's first component. Without a node or a component the
        // function is never called, and no error is raised.
        if (pNode && !pNode->Components().empty()) {
            pNode->Components().front()->StartRoutine(EachFrame(pCount, std::move(pFunction)));
        }
    });
    pScript.Function("LuaHelper.RefreshContentSizeFitter", [](const Component& pPart) {
        if (auto* fitter = pPart.Owner().Get<SizeFitter>()) {
            // Off first, so that switching on is a real change even for a fitter that was on.
            fitter->SetEnabled(false);
            fitter->SetEnabled(true);
        }
    });
    pScript.Function("LuaHelper.SetAnimatorFloat",
                     [](Animator& pAnimator, const std::string& pClip, const std::string& pParameter, float pValue) {
                         pAnimator.SetEnabled(true);
                         pAnimator.Rebind();
                         // Set after Rebind and before Play, so the value is in place when the
                         // clip begins.
                         pAnimator.SetNumber(pParameter, pValue);
                         pAnimator.Play(pClip, 1);
                     });
}

// ---- The language

bool IsRTLSystemLanguage() {
    // Two letters decide, so "ar" and "ar-EG" count alike. A shorter text is no error, as substr
    // takes what there is.
    const std::string_view language = std::string_view(Device::Get().Language).substr(0, 2);
    return language == "ar" || language == "he";
}

void BindLanguage(Script& pScript) {
    pScript.Function("LuaHelper.IsRTLSystemLanguage", &IsRTLSystemLanguage);
    pScript.Function("LuaHelper.UpdateTextRTL", [](Label* pText) {  // its letters know where they run
        // Centred text stays as it is, and a second call finds Right and changes nothing.
        if (pText && IsRTLSystemLanguage() && pText->Style.Horizontal == HorizontalAlign::Left) {
            pText->Style.Horizontal = HorizontalAlign::Right;
            pText->Changed();
        }
    });
    pScript.Function("LuaHelper.GetSystemLanguageType",
                     [] { return std::string(Device::Get().Language.starts_with("id") ? "Indonesian" : "English"); });
}

/// Scripts may call these, and nothing happens.
void BindEmpty(Script& pScript) {
    using Any = ScriptRef;
    for (const char* name : {"DeleteBrenmoorDataBase", "EditorPauseGame", "ReshowLevel"}) {
        pScript.Function("LuaHelper." + std::string(name), [](Any, Any, Any) {});
    }
    pScript.Function("LuaHelper.TrySetSprite", [](Any, Any, Any, Any, Any) { return false; });
    pScript.Function("LuaHelper.OnGetEditorSkinTypeByActivityType", [](int) { return std::string(); });
}

}  // namespace

void BindObjectHelpers(Script& pScript) {
    BindSearches(pScript);
    BindObjects(pScript);
    BindLanguage(pScript);
    BindEmpty(pScript);
    // Runs last, as it adds a field to LuaHelper. Keys become texts, so 1 and "1" share one entry
    // and the later one met stays. Anything but a table gives an empty dict.
    pScript.Run(R"(
        -- With the texts of the keys in their place.
        function LuaHelper.LuaTableToDict(pTable)
            local dict = {}
            for key, value in next, type(pTable) == "table" and pTable or {} do
                dict[tostring(key)] = value
            end
            dict[""] = nil
            return dict
        end
    )",
                "LuaHelper");
}

}  // namespace Tolvar
