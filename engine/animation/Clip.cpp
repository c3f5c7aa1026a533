/*
 * Turns the bytes of a data file into clips and skins, and finds clips by name. ClipSet::Read
 * hands each clip to ReadClip, which hands each of its nodes to ReadNode; pictures are loaded on
 * the way. A name that no reader knows ends in Fail on the value that carries it, so a misspelt
 * key is not passed over.
 */
#include "engine/animation/Clip.h"

#include "engine/render/Sprite.h"

#include <algorithm>

namespace Engine {
namespace {

// "scale" stands here twice, so that one curve drives both axes. ReadNode therefore goes through
// the whole table and must not stop at the first match.
constexpr std::pair<const char*, Clip::Channel> Channels[] = {
    {"x", Clip::X},          {"y", Clip::Y},          {"z", Clip::Z},           {"angle", Clip::Angle},
    {"scale", Clip::ScaleX}, {"scale", Clip::ScaleY}, {"scaleX", Clip::ScaleX}, {"scaleY", Clip::ScaleY},
    {"red", Clip::Red},      {"green", Clip::Green},  {"blue", Clip::Blue},     {"alpha", Clip::Alpha},
};

std::shared_ptr<Sprite> LoadSprite(const DataNode& pNode) {
    auto sprite = Assets::Load<Sprite>(pNode.As<std::string>());
    if (!sprite) {
        pNode.Fail("names no picture");
    }
    return sprite;
}

Clip::Node ReadNode(const std::string& pPath, const DataNode& pNode) {
    Clip::Node node{pPath, {}, {}, {}};
    for (const auto& [name, value] : pNode.Members()) {
        bool known = name == "active" || name == "sprite";
        if (name == "active") {
            node.Active = value.As<Curve>();
        } else if (name == "sprite") {
            // Pairs of a time and a picture, kept in the order of the file. Pose::Add lets the
            // last one whose time has come win, so they have to be listed by time.
            for (size_t i = 0; i < value.Size(); ++i) {
                node.Sprites.emplace_back(value[i][0].As<float>(), LoadSprite(value[i][1]));
            }
        }
        for (const auto& [channelName, channel] : Channels) {
            if (name == channelName) {
                node.Curves.emplace_back(channel, value.As<Curve>());
                known = true;
            }
        }
        if (!known) {
            value.Fail("is no curve of a node");
        }
    }
    return node;
}

Clip ReadClip(const std::string& pName, const DataNode& pNode) {
    Clip clip;
    clip.Name = pName;
    for (const auto& [name, value] : pNode.Members()) {
        if (name == "length") {
            clip.Length = value.As<float>();
        } else if (name == "nodes") {
            for (const auto& [path, node] : value.Members()) {
                clip.Nodes.push_back(ReadNode(path, node));
            }
        } else if (name == "events") {
            for (size_t i = 0; i < value.Size(); ++i) {
                const DataNode event = value[i];
                clip.Events.push_back({event[0].As<float>(), event[1].As<std::string>(),
                                       event.Size() > 2 ? event[2].As<std::string>() : ""});
            }
        } else {
            value.Fail("is no part of a clip");
        }
    }
    // Checked after all members, which may come in any order. A clip that gives no length still
    // has 0 and fails as well.
    if (clip.Length <= 0) {
        pNode.Fail("needs a length above 0");
    }
    // Stable, so events of the same time keep their order in the file.
    std::stable_sort(clip.Events.begin(), clip.Events.end(),
                     [](const Clip::Event& a, const Clip::Event& b) { return a.Time < b.Time; });
    return clip;
}

}  // namespace

std::shared_ptr<ClipSet> ClipSet::Read(const std::string& pBytes, const std::string& pAddress) {
    const DataFile file(pBytes, pAddress);
    auto set = std::make_shared<ClipSet>();
    for (const auto& [part, value] : file.Root().Members()) {
        if (part == "clips") {
            for (const auto& [name, clip] : value.Members()) {
                set->Clips.push_back(ReadClip(name, clip));
            }
        } else if (part == "skins") {
            for (const auto& [name, skin] : value.Members()) {
                for (const auto& [path, picture] : skin.Members()) {
                    // The first picture makes the entry: a skin without pictures is not in the
                    // map, and Skeleton::SetSkin returns false for it.
                    set->Skins[name].emplace_back(path, LoadSprite(picture));
                }
            }
        } else {
            value.Fail("is neither clips nor skins");
        }
    }
    return set;
}

// The first of several clips with one name wins. The pointer leads into Clips, so it holds only
// while the set lives and the list is not changed.
const Clip* ClipSet::Find(std::string_view pName) const {
    const auto found = std::find_if(Clips.begin(), Clips.end(), [&](const Clip& pClip) { return pClip.Name == pName; });
    return found == Clips.end() ? nullptr : &*found;
}

}  // namespace Engine
