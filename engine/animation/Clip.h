#pragma once

#include "engine/assets/Assets.h"
#include "engine/core/Curve.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {

class Sprite;

/// How named nodes move away from their set-up pose over time, and what happens meanwhile. Positions and angles are
/// added to those of the pose, scales and colours multiply them; so one clip fits many objects.
class Clip {
public:
    enum Channel { X, Y, Z, Angle, ScaleX, ScaleY, Red, Green, Blue, Alpha, ChannelCount };

    struct Node {
        std::string Path;  ///< from the object that plays the clip, "" itself
        std::vector<std::pair<Channel, Curve>> Curves;
        Curve Active;                                                    ///< the node is on while this is above 0.5
        std::vector<std::pair<float, std::shared_ptr<Sprite>>> Sprites;  ///< each from its time on
    };
    struct Event {
        float Time = 0;
        std::string Name;
        std::string Text;
    };

    std::string Name;
    float Length = 0;
    std::vector<Node> Nodes;
    std::vector<Event> Events;  ///< by time
};

/// The clips and skins of one kind of object. Its file:
///
///     {
///         "clips": {
///             "land": {
///                 "length": 0.4,
///                 "nodes": { "body": { "scaleY": [[0, 1], [0.1, 0.8], [0.4, 1]], "sprite": [[0, "pictures/a.svg"]] } },
///                 "events": [[0.1, "dust", "small"]]
///             }
///         },
///         "skins": { "red": { "body": "pictures/red.svg" } }
///     }
///
/// A node has curves named x, y, z, angle, scale, scaleX, scaleY, red, green, blue, alpha and active.
class ClipSet : public Asset {
public:
    static std::shared_ptr<ClipSet> Read(const std::string& pBytes, const std::string& pAddress);

    std::vector<Clip> Clips;
    /// The pictures of nodes, by their paths.
    std::map<std::string, std::vector<std::pair<std::string, std::shared_ptr<Sprite>>>, std::less<>> Skins;

    /// Null for a missing one.
    const Clip* Find(std::string_view pName) const;
};

}  // namespace Engine
