/*
 * Builds object trees from data files and copies them. Load keeps one finished tree per address,
 * from which Instantiate makes objects. Parse first creates the objects and their sleeping
 * components through Make and Build, and only then reads the component fields, whose paths start
 * at sRoot. Copying is split likewise: CopyObjects makes the tree, CopyFields fills it and
 * ForgetCopies clears the links from original to copy. Nested reads share sReading and sRoot.
 */
#include "engine/scene/Templates.h"

#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Vectors.h"

#include <algorithm>
#include <map>

namespace Engine {
namespace {

// Never destroyed: a program that ends without World::Quit must not destroy objects among dying statics.
auto& sLoaded = *new std::map<std::string, std::shared_ptr<Template>, std::less<>>;

// The files being read now, outermost first; and the object that paths in the innermost start from.
std::vector<std::string> sReading;
const SceneObject* sRoot = nullptr;

// Lists a file for the time of one Parse. The member initializer saves sRoot before this read
// replaces it, and the destructor brings it back even when an exception leaves Parse.
struct Reading {
    const SceneObject* mOuterRoot = sRoot;
    explicit Reading(std::string_view pFile) { sReading.emplace_back(pFile); }
    ~Reading() {
        sReading.pop_back();
        sRoot = mOuterRoot;
    }
};

}  // namespace

// The reference stays good while more components are added, because the object holds each by its
// own pointer.
struct Templates::Pending {
    Component& mComponent;
    DataNode mFields;
};

// A component with the one field that all have.
struct Templates::Whole {
    Component& mComponent;
    // Parse and CopyFields both come through here, so a field that a component describes is read
    // and copied alike.
    void Describe(Fields& pFields) {
        pFields("enabled", mComponent.mEnabled);
        mComponent.Describe(pFields);
    }
};

// Parse returns an object or throws, so its result can be dereferenced; the Template destroys it
// in its destructor.
std::shared_ptr<Template> Template::Read(const std::string& pBytes, const std::string& pAddress) {
    return std::make_shared<Template>(*Templates::Parse(pBytes, pAddress));
}

SceneObject* Templates::Load(std::string_view pAddress) {
    auto found = sLoaded.find(pAddress);
    if (found == sLoaded.end()) {
        auto loaded = Assets::Load<Template>(pAddress);
        // A failure is not remembered, so the next call tries again.
        if (!loaded) {
            return nullptr;
        }
        found = sLoaded.emplace(pAddress, std::move(loaded)).first;
    }
    return &found->second->Object();
}

SceneObject* Templates::Parse(std::string_view pText, std::string_view pFile) {
    DataFile file(pText, std::string(pFile));
    Reading reading(pFile);
    SceneObject* object = nullptr;
    try {
        std::vector<Pending> pending;
        object = Make(file.Root());
        Build(file.Root(), *object, pending);
        // Fields come last: they may refer to any object of the file.
        sRoot = object;
        for (const Pending& part : pending) {
            Whole whole{part.mComponent};
            Fields::Read(part.mFields, whole);
        }
        return object;
    } catch (...) {
        // New children are attached before they are built, so the partly built tree goes as a
        // whole. sRoot may point to the destroyed object until the destructor of reading restores
        // it.
        if (object) {
            object->DestroyNow();
        }
        throw;
    }
}

SceneObject* Templates::Make(const DataNode& pNode) {
    std::optional<DataNode> address = pNode.Find("template");
    if (!address) {
        return new SceneObject("");
    }
    auto name = address->As<std::string>();
    // If "a" is being read and needs "b", which names "a" again, sReading holds both, and the
    // search ends what would be an endless loop.
    if (std::find(sReading.begin(), sReading.end(), name) != sReading.end()) {
        address->Fail("leads back to this file");
    }
    const SceneObject* original = Load(name);
    if (!original) {
        address->Fail("cannot be used");
    }
    // CopyTree and not Copy, so the name gets no suffix and the object enters no scene.
    return CopyTree(*original);
}

void Templates::Build(const DataNode& pNode, SceneObject& pObject, std::vector<Pending>& pPending) {
    for (const auto& [name, value] : pNode.Members()) {
        if (name == "name") {
            pObject.Name = value.As<std::string>();
        } else if (name == "tag") {
            pObject.Tag = value.As<std::string>();
        } else if (name == "layer") {
            pObject.Layer = Layers::Find(value.As<std::string>());
            if (pObject.Layer < 0) {
                value.Fail("is no known layer");
            }
        } else if (name == "active") {
            pObject.mActiveSelf = value.As<bool>();
        } else if (name == "position") {
            pObject.SetLocalPosition(value.As<glm::vec3>());
        } else if (name == "angles") {
            pObject.SetLocalAngles(value.As<glm::vec3>());
        } else if (name == "scale") {
            pObject.SetLocalScale(value.As<glm::vec3>());
        } else if (name == "rect") {
            if (!pObject.mRect) {
                pObject.AddRect().mValues = {};  // at its anchors, not where the object was
            }
            ReadValue(value, pObject.mRect->mValues);
            pObject.mRect->Update();
        } else if (name == "children") {
            BuildChildren(value, pObject, pPending);
        } else if (const ComponentType* type = ComponentType::Find(name)) {
            size_t count = value.IsList() ? value.Size() : 1;
            for (size_t part = 0; part < count; ++part) {
                // A list of three asks for parts 0, 1 and 2, which changes inherited components
                // first and adds those lacking.
                pPending.push_back({ComponentAt(pObject, *type, part), value.IsList() ? value[part] : value});
            }
        } else if (name != "template") {
            value.Fail("is neither a field nor a component");
        }
    }
}

Component& Templates::ComponentAt(SceneObject& pObject, const ComponentType& pType, size_t pIndex) {
    for (const auto& component : pObject.mComponents) {
        // pIndex counts down only on components of this type: starting from 1, the first match
        // leaves 0 and the second is returned.
        if (component->mType == &pType && pIndex-- == 0) {
            return *component;
        }
    }
    return pObject.AddAsleep(pType);
}

void Templates::BuildChildren(const DataNode& pNode, SceneObject& pObject, std::vector<Pending>& pPending) {
    // Those that came with a template can be changed by name, each once.
    std::vector<SceneObject*> inherited = pObject.mChildren;
    for (size_t i = 0; i < pNode.Size(); ++i) {
        DataNode node = pNode[i];
        std::optional<DataNode> name = node.Find("name");
        auto same = std::find_if(inherited.begin(), inherited.end(), [&name](const SceneObject* pChild) {
            return name && pChild->Name == name->As<std::string>();
        });
        SceneObject* child = nullptr;
        if (same != inherited.end()) {
            child = *same;
            // Each inherited child is matched once: with a single "icon", a second node of that
            // name makes a new child.
            inherited.erase(same);
        } else {
            child = Make(node);
            child->Attach(&pObject, nullptr);
        }
        Build(node, *child, pPending);
    }
}

SceneObject* Templates::Instantiate(std::string_view pAddress, SceneObject* pParent) {
    const SceneObject* original = Load(pAddress);
    return original ? Copy(*original, pParent) : nullptr;
}

SceneObject* Templates::Copy(const SceneObject& pOriginal, SceneObject* pParent) {
    // The fields are complete before Attach, which may wake the components.
    SceneObject* copy = CopyTree(pOriginal);
    copy->Name += "(Clone)";
    copy->Attach(pParent, &Scene::Active());
    return copy;
}

// Takes three passes because a field may refer to a part that comes later in the tree, whose copy
// must exist by then. The mCopy links sit on the original, so they serve one copy at a time.
SceneObject* Templates::CopyTree(const SceneObject& pOriginal) {
    SceneObject* copy = CopyObjects(pOriginal);
    CopyFields(pOriginal, *copy);
    ForgetCopies(pOriginal);
    return copy;
}

SceneObject* Templates::CopyObjects(const SceneObject& pOriginal) {
    auto* copy = new SceneObject(pOriginal.Name);
    pOriginal.mCopy = copy;
    copy->Tag = pOriginal.Tag;
    copy->Layer = pOriginal.Layer;
    copy->mActiveSelf = pOriginal.mActiveSelf;
    copy->mPosition = pOriginal.mPosition;
    copy->mRotation = pOriginal.mRotation;
    copy->mScale = pOriginal.mScale;
    // mWorld is not copied, so it must be rebuilt; the recursion sets the flag on the descendants
    // too, as MarkMoved requires.
    copy->mMoved = true;
    if (pOriginal.mRect) {
        copy->mRect.reset(new RectTransform(*copy));
        copy->mRect->mValues = pOriginal.mRect->mValues;
        copy->mRect->mRect = pOriginal.mRect->mRect;
    }
    for (const auto& component : pOriginal.mComponents) {
        component->mCopy = &copy->AddAsleep(*component->mType);
    }
    for (const SceneObject* child : pOriginal.mChildren) {
        // Linked by hand instead of by Attach, so no hook runs. The order is the original's,
        // because CopyFields pairs components and children by index.
        copy->mChildren.push_back(CopyObjects(*child));
        copy->mChildren.back()->mParent = copy;
    }
    return copy;
}

void Templates::CopyFields(const SceneObject& pOriginal, SceneObject& pCopy) {
    for (size_t i = 0; i < pOriginal.mComponents.size(); ++i) {
        Whole whole{*pCopy.mComponents[i]};
        Fields::Copy(Whole{*pOriginal.mComponents[i]}, whole);
    }
    for (size_t i = 0; i < pOriginal.mChildren.size(); ++i) {
        CopyFields(*pOriginal.mChildren[i], *pCopy.mChildren[i]);
    }
}

// Without this, mCopy would still point into the copy, which may be destroyed before the original.
void Templates::ForgetCopies(const SceneObject& pOriginal) {
    pOriginal.mCopy = nullptr;
    for (const auto& component : pOriginal.mComponents) {
        component->mCopy = nullptr;
    }
    for (const SceneObject* child : pOriginal.mChildren) {
        ForgetCopies(*child);
    }
}

void Templates::Unload(std::string_view pAddress) {
    // Erasing drops only this map's share: the object is destroyed with its Template once nobody
    // else holds that. An unknown address changes nothing.
    if (auto found = sLoaded.find(pAddress); found != sLoaded.end()) {
        sLoaded.erase(found);
    }
}

void Templates::UnloadAll() {
    sLoaded.clear();
}

void ReadValue(const DataNode& pNode, Handle<SceneObject>& pValue) {
    auto path = pNode.As<std::string>();
    // An empty path means the root itself. Without a root the result is null, which ends in Fail
    // like an unknown path.
    pValue = path.empty() ? const_cast<SceneObject*>(sRoot) : sRoot ? sRoot->Find(path) : nullptr;
    if (!pValue) {
        pNode.Fail("leads to no object of this file");
    }
}

}  // namespace Engine
