#pragma once

#include "engine/render/Texture.h"

#include <string>

namespace Engine {

/// The graphics device, the picture that the cameras draw into, and the window that shows it if there is one. The
/// picture has the size of the device's screen, whatever the window's size is, so it is the same in a window and
/// without one.
class Display {
public:
    /// Takes up OpenGL ES 3: with a window, or else off-screen with the software renderer. False, with the reason in
    /// the log, when there is no way to.
    static bool Open(bool pWindow, const std::string& pTitle = "");
    static void Close();
    static bool HasWindow();

    /// What has been drawn in this frame.
    static Texture& Screen();
    /// A copy of it; null when nothing is drawn.
    static std::shared_ptr<Texture> Snapshot();

    /// Takes what happened to the window: input, focus, the wish to quit.
    static void TakeEvents();
    /// Returns once the window can be seen, or the program is to end.
    static void WaitWhileMinimized();
    /// Draws what all cameras see into the screen.
    static void Draw();
    /// Brings the screen into the window.
    static void Show();

    /// A whole frame: clock, input, world, picture. The last takes much longer than the others.
    static void RunFrame(bool pIsSeen = true);

    struct Statistics {
        int DrawCalls = 0;
        int MaterialChanges = 0;
        int Triangles = 0;
        int Vertices = 0;
        /// The time of the program's own work and of the graphics device.
        double CpuMilliseconds = 0;
        double GpuMilliseconds = 0;
    };
    /// The numbers of the last whole frame.
    static const Statistics& LastFrame();

    /// Gives the device a screen of another size, with nothing that covers it. Its window fills the display, or not.
    static void SetScreen(int pWidth, int pHeight, bool pIsFull);
    static bool IsFullScreen();
    /// How many pixels the screen is drawn with, in place of the device's; for slow ones.
    static void SetRenderSize(int pWidth, int pHeight);
};

}  // namespace Engine
