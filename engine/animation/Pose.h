#pragma once

#include "engine/animation/Clip.h"
#include "engine/scene/SceneObject.h"

#include <glm/vec4.hpp>

#include <array>
#include <optional>
#include <unordered_map>

namespace Engine {

/// What clips can colour besides sprites; interface parts implement it.
class Tinted {
public:
    virtual glm::vec4 TintColor() const = 0;
    virtual void SetTintColor(const glm::vec4& pColor) = 0;
    /// Where it keeps the picture that clips may change, if it has one.
    virtual std::shared_ptr<Sprite>* Shown() { return nullptr; }

protected:
    ~Tinted() = default;
};

/// The nodes below an object as clips move them. A node's set-up pose is how it was when a clip first touched it; nodes
/// that no clip touches are left alone, and only clips that switch a node decide whether it is on.
class Pose {
public:
    explicit Pose(SceneObject& pRoot) : mRoot(pRoot) {}

    /// Every frame: begin with the set-up pose, add clips with their weights, apply.
    void Begin();
    void Add(const Clip& pClip, float pTime, float pWeight);
    void Apply();

    /// A node's picture in the set-up pose.
    void SetSprite(std::string_view pPath, std::shared_ptr<Sprite> pSprite);
    /// Puts every touched node back and forgets them.
    void Reset();

private:
    struct Node {
        Handle<SceneObject> Object;
        std::string Path;
        glm::vec3 Position, Angles, Scale;
        glm::vec4 Color;
        std::shared_ptr<Engine::Sprite> Sprite;

        std::array<float, Clip::ChannelCount> Values;
        std::shared_ptr<Engine::Sprite> ShownSprite;
        std::optional<bool> Shown;     ///< as clips want it now, if any of them switches it
        std::optional<bool> WasShown;  ///< before they began to

        void Begin();
    };
    size_t NodeAt(const std::string& pPath);

    SceneObject& mRoot;
    std::vector<Node> mNodes;
    std::unordered_map<const Clip*, std::vector<size_t>> mPlaces;  // of each clip's nodes
};

}  // namespace Engine
