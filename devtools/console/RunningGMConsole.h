#pragma once

#include "engine/ui/Canvas.h"
#include "engine/ui/DebugGui.h"

#include <array>

namespace Tolvar {

class CommandRegistry;
class LogConsole;
struct RemoteDeviceCommandInfo;

/// Whether and how developers reach their console in the running game. Its window is hidden until somebody draws
/// circles with a finger or taps the edges of the screen in the right order. In a release, devices that are not
/// developers' need a password for what helps the player; see RegisterCommands().
class RunningGMConsole : public Engine::Component {
public:
    enum class UnlockType { Gesture, AreaClick };
    enum class AreaDirection { Left, Right, Top, Bottom };

    // ---- From the scene

    Engine::Handle<Engine::SceneObject> debugConsole;  ///< with a canvas group and a LogConsole in it
    int debugConsoleMaxLogCount = 5000;
    Engine::Handle<Engine::SceneObject> buttonsPart;
    Engine::Handle<Engine::SceneObject> vibrationTestWin;
    Engine::Handle<Engine::CanvasGroup> canvasGroup;
    int showConsoleTimes = 25;  ///< circles
    UnlockType unlockType = UnlockType::Gesture;
    std::vector<AreaDirection> areaUnlockSteps = {AreaDirection::Top,    AreaDirection::Top,  AreaDirection::Bottom,
                                                  AreaDirection::Bottom, AreaDirection::Left, AreaDirection::Right,
                                                  AreaDirection::Left,   AreaDirection::Right};
    float stepIntervalTime = 1.5f;  ///< the longest pause between two taps, in seconds
    // How deep the edges are, as parts of half the screen.
    float topEdgeRatio = 0.3f, bottomEdgeRatio = 0.3f, leftEdgeRatio = 0.3f, rightEdgeRatio = 0.3f;
    // Two quick taps in this part of the screen begin anew.
    glm::vec2 resetAreaCenter = {0.5f, 0.5f}, resetAreaSize = {0.2f, 0.2f};
    bool showDebugAreas = false;

    // ----

    /// Run one after the other once the game has started. If one fails, so does the program when it ends.
    static inline std::vector<std::string> FirstLines;

    /// Null where there is none.
    static RunningGMConsole* Instance() { return sInstance; }
    static bool NeedInputPassword();
    static bool CheckPasswordIsOK(const std::string& pPassword);

    /// Whether a developer has found the console; from then on nobody looks for circles and taps.
    bool ShowState() const { return isShow; }
    void ShowGMConsole() { isShow = true; }
    void OnRefreshDebugConsoleEnable(bool pActive);
    void SetCGAlpha(float pAlpha);
    int curVisitorMax = 0;  ///< how many visitors the home world may have; scripts tell it
    LogConsole* Log() const;

    std::optional<AreaDirection> CheckAreaClick(const glm::vec2& pPoint) const;
    bool IsInResetArea(const glm::vec2& pPoint) const;

    /// The names and descriptions of all commands, each name once.
    static std::vector<RemoteDeviceCommandInfo> CollectCmds(const CommandRegistry& pCommands);
    static std::string TrimSignature(std::string pSignature);

    void Describe(Engine::Fields& pFields) override;
    void OnStart() override;
    void OnDestroy() override;
    void OnFixedUpdate() override;
    void OnUpdate() override;

private:
    static inline Engine::Handle<RunningGMConsole> sInstance;

    void ApplyDebugConsoleMaxLogCount();
    static Engine::Task<> OpenWhiteListLogsOnStart();
    Engine::Task<> RunFirstLines();

    bool isGestureDone();
    bool AddStrokePoint();
    bool IsCircle();
    bool IsAreaUnlockDone();
    void ResetAreaUnlockProgress();

    bool isShow = true;
    int mEditorListener = 0;
    std::vector<glm::vec2> gestureDetector;  // the stroke so far
    int gestureCount = 0;
    size_t _currentStepIndex = 0;
    double _lastStepTime = 0, _lastResetClickTime = 0;
};

}  // namespace Tolvar
