#pragma once

#include "engine/assets/Assets.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <string_view>

namespace Engine {

/// A template as an asset, for those who load it by request and let go of it by themselves.
class Template : public Asset {
public:
    explicit Template(SceneObject& pObject) : mObject(pObject) {}
    ~Template() override { mObject.DestroyNow(); }
    static std::shared_ptr<Template> Read(const std::string& pBytes, const std::string& pAddress);

    /// The object to copy; it is in no scene.
    SceneObject& Object() const { return mObject; }

private:
    SceneObject& mObject;
};

/// Objects made from data files. A file describes one object:
///
///     {
///         "name": "cell", "layer": "UI", "position": [0, 1], "angles": [0, 0, 90], "scale": 2,
///         "Sprite": { "picture": "pictures/cell.svg", "order": 3 },
///         "children": [
///             { "name": "icon", "active": false },
///             { "template": "templates/badge.json", "position": [1, 1] }
///         ]
///     }
///
/// Members with a capital are components with their fields (a list of them for several of one kind); "rect" makes the
/// object a rectangle. Another template may stand in place of any object: what is given beside it is set over it, and
/// children are matched by name. A reference to an object or component is a path from the file's own object, "" itself.
class Templates {
public:
    /// The object described under an address, in no scene, for copying; kept until Unload. Null, with the file and the
    /// field in the log, when it does not fit.
    static SceneObject* Load(std::string_view pAddress);
    /// Makes the object that a text describes. It is not kept: the caller copies and destroys it. Throws DataError.
    static SceneObject* Parse(std::string_view pText, std::string_view pFile);

    /// A new object from the template, or null. Its name ends with "(Clone)".
    static SceneObject* Instantiate(std::string_view pAddress, SceneObject* pParent = nullptr);

    /// A copy with everything below and all described fields; what referred to a part of the original refers to the
    /// copied part. Its local pose is the original's.
    static SceneObject* Copy(const SceneObject& pOriginal, SceneObject* pParent = nullptr);

    /// Forgets a template; objects made from it stay.
    static void Unload(std::string_view pAddress);
    static void UnloadAll();

private:
    friend class Scene;

    struct Pending;
    struct Whole;
    static SceneObject* Make(const DataNode& pNode);
    static void Build(const DataNode& pNode, SceneObject& pObject, std::vector<Pending>& pPending);
    static void BuildChildren(const DataNode& pNode, SceneObject& pObject, std::vector<Pending>& pPending);
    static Component& ComponentAt(SceneObject& pObject, const ComponentType& pType, size_t pIndex);

    static SceneObject* CopyTree(const SceneObject& pOriginal);
    static SceneObject* CopyObjects(const SceneObject& pOriginal);
    static void CopyFields(const SceneObject& pOriginal, SceneObject& pCopy);
    static void ForgetCopies(const SceneObject& pOriginal);
};

// References in data files are paths from the template's own object.
void ReadValue(const DataNode& pNode, Handle<SceneObject>& pValue);
template <class T>
void ReadValue(const DataNode& pNode, Handle<T>& pValue) {
    SceneObject* object = pNode.As<Handle<SceneObject>>();
    pValue = object->Get<T>();
    if (!pValue) {
        pNode.Fail("leads to an object without this component");
    }
}

}  // namespace Engine
