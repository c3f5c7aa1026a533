#pragma once

#include "board/model/EcsEnv.h"
#include "engine/async/Task.h"

namespace Tolvar::AutoTestNew {

/// Seconds of the machine's clock, and its time of day after so many more. The game's own clock counts frames when it
/// runs headless.
double MachineTime();
std::string MachineTimeAfter(double pSeconds);

/// Waits until the player is in the hall.
Engine::Task<> UntilInHall();

/// Whether the game's board is seen, heard and felt, and the game around it hears what happens there.
void EnableBoardView(bool pEnable, bool pEnableEvents);

/// A level on the game's board that nobody plays or watches. Its ticks run by hand, many in a frame:
///
///     UnattendedLevel::Request(5, LevelProcessMode::Reshow);
///     UnattendedLevel level(pSpeed, {.LeastSeconds = 10});
///     co_await level.Run([&] { return mHasBegun; }, [&] { return GoesOn(); });
///
/// The game's log is silent until it is destroyed, and the board runs by itself again.
class UnattendedLevel {
public:
    struct Way {
        float LeastSeconds = 10;    ///< that may pass at the highest speed; at the lowest it is a minute
        bool EnableView = false;    ///< seen all the same
        bool EnableEvents = false;  ///< as all levels have them that are seen
    };
    /// pSpeed is ticks a frame, 1 to 150.
    UnattendedLevel(float pSpeed, const Way& pWay);
    ~UnattendedLevel();
    UnattendedLevel(const UnattendedLevel&) = delete;

    /// Asks the game for a level, from the hall or in place of another one. False when there is no such level.
    static bool Request(int pLevel, Eliminate::LevelProcessMode pMode);
    /// Once the level is built, which has switched on sounds and hints.
    void OnBuilt();

    enum class End { Over, OutOfTime, Exception };
    /// Waits a minute at most until the level has begun, then plays it. pGoesOn is asked after every tick.
    Engine::Task<End> Run(std::function<bool()> pHasBegun, std::function<bool()> pGoesOn);
    /// A level that has not begun yet is not played any more.
    void Stop() { mIsStopped = true; }
    std::string Error;  ///< of the exception

private:
    bool mIsStopped = false;
    const float mSpeed;
    const Way mWay;
};

}  // namespace Tolvar::AutoTestNew
