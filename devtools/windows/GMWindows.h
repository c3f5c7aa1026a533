#pragma once

#include "engine/ui/DebugGui.h"

namespace Tolvar {

/// A developers' window of its own that grows as a whole when its corner is drawn. It hides itself by switching its
/// object off.
class GMWindow : public Engine::DebugGui {
public:
    /// Shows the one window of this kind, below an object; makes it at its first use.
    template <class T>
    static void Open(Engine::SceneObject& pParent) {
        T* window = pParent.GetInChildren<T>(true);
        (window ? *window : Engine::SceneObject::Create("GMWindow", &pParent)->Add<T>()).Owner().SetActive(true);
    }

protected:
    /// pBaseSize is the window's size at scale 1; it opens larger than that.
    GMWindow(const char* pTitle, glm::vec2 pBaseSize, glm::vec2 pLeastSize)
        : mPlace{glm::vec2(50), pBaseSize * 1.6f}, mLeastSize(pLeastSize), mTitle(pTitle), mBaseSize(pBaseSize) {}
    virtual void Draw(float pScale) = 0;

    Engine::Rectangle mPlace;
    glm::vec2 mLeastSize;

private:
    void OnGui() override;

    const char* const mTitle;
    const glm::vec2 mBaseSize;
};

/// Which types of messages are logged, each with a switch.
class LogStateGMWindow : public GMWindow {
public:
    LogStateGMWindow() : GMWindow("日志开关管理", {560, 480}, {400, 320}) {}
    void OnEnable() override;

private:
    void Draw(float pScale) override;
    void TryRefreshLogTypeListFromLua();
    std::map<std::string, std::string> mLogTypes;  // values by their keys
};

/// Gives and takes cards, and tunes how badges turn under a finger.
class VipCardGMWindow : public GMWindow {
public:
    VipCardGMWindow() : GMWindow("集卡系统管理器", {600, 450}, {500, 400}) {}
    void OnUpdate() override;

private:
    void Draw(float pScale) override;
    void ChangeCard(const char* pFunction, const char* pWhat) const;
    void ReadBadges();
    void UpdateBadges() const;

    std::string cardIdInput, cardCountInput = "1", cardGroupIdInput;
    std::string scrollVelocityInput, dampingInput, minVelocityThresholdInput;
};

}  // namespace Tolvar
