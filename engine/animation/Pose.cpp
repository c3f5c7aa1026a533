/*
 * Mixes clips into the objects below a root. Begin sets each known node to values that change
 * nothing, Add gathers what the clips want, and Apply writes the set-up pose combined with these
 * values to the objects. NodeAt records a node's set-up pose when it is first asked for. Nodes are
 * known by their number in mNodes, which mPlaces keeps for each clip, so single nodes are never
 * taken out; Reset drops them all.
 */
#include "engine/animation/Pose.h"

#include "engine/render/Sprite.h"
#include "engine/scene/RectTransform.h"

namespace Engine {
namespace {

// Rests on the order of Clip::Channel: those before ScaleX are added, the others multiplied. A new
// channel has to go on the right side.
constexpr bool Multiplies(Clip::Channel pChannel) {
    return pChannel >= Clip::ScaleX;
}

// White when there is nothing to colour, which leaves a product as it is. SetColorOf looks in the
// same order, so both mean the same component.
glm::vec4 ColorOf(const SceneObject& pObject) {
    if (const auto* sprite = pObject.Get<SpriteRenderer>()) {
        return sprite->Color;
    }
    const auto* tinted = pObject.Get<Tinted>();
    return tinted ? tinted->TintColor() : glm::vec4(1);
}

void SetColorOf(const SceneObject& pObject, const glm::vec4& pColor) {
    if (auto* sprite = pObject.Get<SpriteRenderer>()) {
        sprite->Color = pColor;
    } else if (auto* tinted = pObject.Get<Tinted>()) {
        tinted->SetTintColor(pColor);
    }
}

std::shared_ptr<Sprite>* SpriteOf(const SceneObject& pObject) {
    if (auto* renderer = pObject.Get<SpriteRenderer>()) {
        return &renderer->Sprite;
    }
    auto* tinted = pObject.Get<Tinted>();
    return tinted ? tinted->Shown() : nullptr;
}

/// Rectangles keep their place to the edges of what is around them, whose size may change while they move.
glm::vec3 PlaceOf(const SceneObject& pObject) {
    return pObject.Rect() ? pObject.Rect()->AnchoredPosition3D() : pObject.LocalPosition();
}

void SetPlaceOf(SceneObject& pObject, const glm::vec3& pPlace) {
    if (pObject.Rect()) {
        pObject.Rect()->SetAnchoredPosition3D(pPlace);
    } else {
        pObject.SetLocalPosition(pPlace);
    }
}

}  // namespace

// WasShown stays, because Apply needs it in a later frame to give the node back its old state.
void Pose::Node::Begin() {
    for (int channel = 0; channel < Clip::ChannelCount; ++channel) {
        Values[static_cast<size_t>(channel)] = Multiplies(static_cast<Clip::Channel>(channel)) ? 1.0f : 0.0f;
    }
    ShownSprite = Sprite;
    Shown.reset();
}

void Pose::Begin() {
    for (Node& node : mNodes) {
        node.Begin();
    }
}

// The clip's address is the key to its places, so a clip has to stay where it is until Reset.
void Pose::Add(const Clip& pClip, float pTime, float pWeight) {
    std::vector<size_t>& places = mPlaces[&pClip];
    for (size_t i = 0; i < pClip.Nodes.size(); ++i) {
        const Clip::Node& moved = pClip.Nodes[i];
        // Filled when the clip is first added; later frames need no search by path.
        if (places.size() == i) {
            places.push_back(NodeAt(moved.Path));
        }
        // Taken only after NodeAt, which may grow mNodes and move its elements.
        Node& node = mNodes[places[i]];
        for (const auto& [channel, curve] : moved.Curves) {
            float& value = node.Values[channel];
            const float change = curve.Evaluate(pTime);
            // At weight 0.5 a scale of 0.8 becomes a factor of 0.9, and an angle of 30 adds 15.
            value = Multiplies(channel) ? value * (1 + (change - 1) * pWeight) : value + change * pWeight;
        }
        // What cannot be mixed follows the clip that weighs more.
        if (pWeight >= 0.5f) {
            if (!moved.Active.Empty()) {
                node.Shown = moved.Active.Evaluate(pTime) > 0.5f;
            }
            for (const auto& [time, sprite] : moved.Sprites) {
                if (time <= pTime) {
                    node.ShownSprite = sprite;
                }
            }
        }
    }
}

void Pose::Apply() {
    // By number, and what may call others comes last: somebody who is switched on may play the next clip.
    for (size_t i = 0; i < mNodes.size(); ++i) {
        Node& node = mNodes[i];
        SceneObject* object = node.Object;
        if (!object) {
            continue;
        }
        const auto& value = node.Values;
        SetPlaceOf(*object, node.Position + glm::vec3(value[Clip::X], value[Clip::Y], value[Clip::Z]));
        object->SetLocalAngles(node.Angles + glm::vec3(0, 0, value[Clip::Angle]));
        object->SetLocalScale(node.Scale * glm::vec3(value[Clip::ScaleX], value[Clip::ScaleY], 1));
        SetColorOf(*object,
                   node.Color * glm::vec4(value[Clip::Red], value[Clip::Green], value[Clip::Blue], value[Clip::Alpha]));
        if (auto* sprite = SpriteOf(*object)) {
            *sprite = node.ShownSprite;
        }
        // The state from before is noted once, when clips begin to switch the node. While they do,
        // Shown decides; in the first frame without it, the exchange gives the old state back and
        // forgets it, and after that the node is left alone. An object that was off and is
        // switched on by a clip so goes off again when the clip is gone.
        if (node.Shown && !node.WasShown) {
            node.WasShown = object->ActiveSelf();
        }
        const std::optional<bool> shown = node.Shown ? node.Shown : std::exchange(node.WasShown, std::nullopt);
        if (shown && *shown != object->ActiveSelf()) {
            // Nothing may use node after this call, since a clip played meanwhile can grow mNodes
            // and move it.
            object->SetActive(*shown);
        }
    }
}

void Pose::SetSprite(std::string_view pPath, std::shared_ptr<Sprite> pSprite) {
    Node& node = mNodes[NodeAt(std::string(pPath))];
    // Both are set, so that the picture shows at once and also outlasts the next Begin.
    node.Sprite = node.ShownSprite = std::move(pSprite);
    if (auto* sprite = node.Object ? SpriteOf(*node.Object) : nullptr) {
        *sprite = node.Sprite;
    }
}

// Applying without any clip puts the nodes back. Both lists must be emptied together, as mPlaces
// holds numbers into mNodes.
void Pose::Reset() {
    Begin();
    Apply();
    mNodes.clear();
    mPlaces.clear();
}

size_t Pose::NodeAt(const std::string& pPath) {
    for (size_t i = 0; i < mNodes.size(); ++i) {
        if (mNodes[i].Path == pPath) {
            return i;
        }
    }
    // A node that is missing stays in the list as one that moves nothing.
    SceneObject* object = pPath.empty() ? &mRoot : mRoot.Find(pPath);
    Node node{object, pPath, {}, {}, {}, {}, nullptr, {}, nullptr, {}, {}};
    if (object) {
        node.Position = PlaceOf(*object);
        node.Angles = object->LocalAngles();
        node.Scale = object->LocalScale();
        node.Color = ColorOf(*object);
        if (const auto* sprite = SpriteOf(*object)) {
            node.Sprite = *sprite;
        }
    }
    // Pose::Begin has already run when Add meets a new node, so the node has to begin here.
    node.Begin();
    mNodes.push_back(std::move(node));
    return mNodes.size() - 1;
}

}  // namespace Engine
