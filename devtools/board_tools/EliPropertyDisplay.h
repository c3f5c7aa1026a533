#pragma once

#include "engine/ui/DebugGui.h"
#include "framework/scene/DeveloperTool.h"

namespace Tolvar {

/// Marks the grids of the running board that have a property, with a dot for each; those of several properties lie side
/// by side. Each property is switched by its name: Tool EliPropertyDisplay GridHasLocking.
class EliPropertyDisplay : public Engine::DebugGui, public ZelFramework::DeveloperTool {
public:
    static constexpr size_t PropertyCount = 18;

    float ColorPointRadius = 0.08f, ColorPointInterval = 0.25f;  ///< in the world

    std::vector<Operation> Operations() override;
    void Describe(Engine::Fields& pFields) override;

private:
    bool IsSeen() const override;
    void OnGui() override;

    struct Property {
        bool IsShown = false;
        glm::vec4 Color = glm::vec4(0);
        void Describe(Engine::Fields& pFields);
    };
    std::array<Property, PropertyCount> mProperties;
};

}  // namespace Tolvar
