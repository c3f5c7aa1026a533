#pragma once

#include "engine/scene/SceneObject.h"

#include <glm/vec4.hpp>

namespace Tolvar {

/// The panel of whoever develops the game: it jumps to levels, shows played ones again, helps in them, and takes
/// commands, see RunGMCommand().
class GMView {
public:
    void Show();
    void Hide() const;
    /// Shows a text below the command line; "" hides it.
    void Tell(const std::string& pText) const;
    /// The panel's object; null before the first Show().
    Engine::SceneObject* Go() const { return mGo; }

    /// Shows a text on a coloured ground at a place of the board. Returns null outside a level.
    Engine::SceneObject* CreateTinyInfo(const std::string& pMessage, const glm::vec4& pColor,
                                        const glm::vec3& pWorldPos) const;
    static void UpdateTinyInfo(const Engine::SceneObject& pInfo, const std::string& pMessage, const glm::vec4& pColor);

private:
    void Init();
    void Switch() const;
    void ShowRecords() const;
    void JumpLevel() const;
    void RunCommand() const;
    Engine::SceneObject& Node(const char* pName) const { return *mGo->FindDeep(pName); }

    Engine::Handle<Engine::SceneObject> mGo;
};

}  // namespace Tolvar
