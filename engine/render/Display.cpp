/*
 * Opens OpenGL ES 3, through SDL in a window or through EGL without one, and runs the frames.
 * RunFrame advances clock, input and world, Draw lets the cameras fill the screen texture, and
 * Show copies that into the window. Open has to succeed first: Gl::sReady tells Draw, Snapshot and
 * Close whether there is a device, and a null sWindow turns the window's methods into ones that do
 * nothing.
 */
#include "engine/render/Display.h"

#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Gl.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES2/gl2ext.h>
#include <SDL2/SDL.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <thread>

#ifdef __SANITIZE_ADDRESS__
/// The driver that draws without a graphics device never frees what it begins with.
extern "C" const char* __lsan_default_suppressions() {
    // LeakSanitizer finds this function by its name, so the name and the C linkage must stay.
    return "leak:swrast_dri.so\n";
}
#endif

namespace Engine {
namespace {

using Steady = std::chrono::steady_clock;

SDL_Window* sWindow = nullptr;
SDL_GLContext sWindowContext = nullptr;
EGLDisplay sDevice = EGL_NO_DISPLAY;

std::shared_ptr<Texture> sScreen;
glm::ivec2 sSize{0};  // 0 for the device's

Display::Statistics sLast;
Steady::time_point sFrameBegin, sNextFrame;
// The device tells the time of a frame some frames later.
GLuint sTimers[2] = {};
// Counts the calls of Draw: its parity picks the timer, and 0 tells Snapshot that there is no
// picture yet.
int64_t sDrawn = 0;

bool OpenWindow(const std::string& pTitle) {
    // SDL would also open windows that nobody can see.
    if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) {
        return false;
    }
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland");
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    if (SDL_Init(SDL_INIT_VIDEO) != 0) {
        Log::Info(std::string("There is no display: ") + SDL_GetError());
        return false;
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    const Device& device = Device::Get();
    // Starts as the device's size, which stays in place if SDL cannot tell the display's bounds.
    SDL_Rect room = {0, 0, device.ScreenWidth, device.ScreenHeight};
    SDL_GetDisplayUsableBounds(0, &room);
    // At most 90 percent of the usable room, and never enlarged. A device of 1000 x 2000 on 1920 x
    // 1000 gives the smallest of 1.728, 0.45 and 1, so a window of about 450 x 900.
    float fit = std::min({0.9f * static_cast<float>(room.w) / static_cast<float>(device.ScreenWidth),
                          0.9f * static_cast<float>(room.h) / static_cast<float>(device.ScreenHeight), 1.0f});
    sWindow = SDL_CreateWindow(pTitle.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                               static_cast<int>(static_cast<float>(device.ScreenWidth) * fit),
                               static_cast<int>(static_cast<float>(device.ScreenHeight) * fit),
                               SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    sWindowContext = sWindow ? SDL_GL_CreateContext(sWindow) : nullptr;
    // Catches a failed window as well as a failed context. The error is logged before the cleanup
    // can replace it, and sWindow goes back to null because the other methods take it as the sign
    // of a window.
    if (!sWindowContext) {
        Log::Warning(std::string("A window with OpenGL ES 3 cannot be opened: ") + SDL_GetError());
        SDL_DestroyWindow(std::exchange(sWindow, nullptr));
        SDL_Quit();
        return false;
    }
    SDL_GL_SetSwapInterval(1);
    Application::Get().OpenUrl = [](const std::string& pAddress) { SDL_OpenURL(pAddress.c_str()); };
    return true;
}

// The software renderer wherever it runs, so that every machine gives the same picture.
bool OpenOffScreen() {
    // Has to be set before EGL loads its driver, and overrides what the environment says.
    setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
    auto open = reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
    sDevice = open ? open(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr) : EGL_NO_DISPLAY;
    // Without the extension's function sDevice is EGL_NO_DISPLAY, and eglInitialize fails here.
    if (!eglInitialize(sDevice, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API)) {
        return false;
    }
    // The surface type is 0 because EGL otherwise asks for configurations that can draw to
    // windows, and this context has no surface at all.
    constexpr EGLint Wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, 0, EGL_NONE};
    constexpr EGLint Version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
    EGLConfig config;
    EGLint count = 0;
    eglChooseConfig(sDevice, Wanted, &config, 1, &count);
    EGLContext context = count ? eglCreateContext(sDevice, config, EGL_NO_CONTEXT, Version) : EGL_NO_CONTEXT;
    return context != EGL_NO_CONTEXT && eglMakeCurrent(sDevice, EGL_NO_SURFACE, EGL_NO_SURFACE, context);
}

// Where the screen lies in a window of this size: whole, in its own proportions.
SDL_Rect Fitted(int pWidth, int pHeight) {
    auto width = static_cast<float>(Device::Get().ScreenWidth);
    auto height = static_cast<float>(Device::Get().ScreenHeight);
    // The smaller ratio makes both sides fit. A screen of 1000 x 500 in a window of 800 x 800 gets
    // 0.8 and not 1.6: it is 800 x 400 and starts at 0, 200.
    float fit = std::min(static_cast<float>(pWidth) / width, static_cast<float>(pHeight) / height);
    auto fitWidth = static_cast<int>(width * fit);
    auto fitHeight = static_cast<int>(height * fit);
    return {(pWidth - fitWidth) / 2, (pHeight - fitHeight) / 2, fitWidth, fitHeight};
}

void TakeWindowEvent(const SDL_WindowEvent& pEvent) {
    switch (pEvent.event) {
        case SDL_WINDOWEVENT_FOCUS_GAINED:
        case SDL_WINDOWEVENT_FOCUS_LOST: return World::Focus(pEvent.event == SDL_WINDOWEVENT_FOCUS_GAINED);
        case SDL_WINDOWEVENT_MINIMIZED: InputFeed::CancelAll(); return World::Pause(true);
        case SDL_WINDOWEVENT_RESTORED: return World::Pause(false);
        default: return;
    }
}

double Milliseconds(Steady::duration pTime) {
    return std::chrono::duration<double, std::milli>(pTime).count();
}

}  // namespace

bool Display::Open(bool pWindow, const std::string& pTitle) {
    RegisterRenderers();
    // A second call keeps the device and window that are there, whatever it asks for.
    if (Gl::sReady) {
        return true;
    }
    if (!(pWindow && OpenWindow(pTitle)) && !OpenOffScreen()) {
        Log::Error("There is no OpenGL ES 3, not even in software. Is the package libgl1-mesa-dri installed?");
        return false;
    }
    Gl::sReady = true;
    std::atexit(Close);
    glGenQueries(2, sTimers);
    auto text = [](GLenum pName) { return reinterpret_cast<const char*>(glGetString(pName)); };
    Device::Get().GraphicsName = text(GL_RENDERER);
    Device::Get().GraphicsVersion = text(GL_VERSION);
    return true;
}

void Display::Close() {
    if (!Gl::sReady) {
        return;
    }
    sScreen.reset();
    // What still has a name on the device keeps it; the device forgets them all at once.
    Gl::sReady = false;
    if (sWindow) {
        SDL_GL_DeleteContext(sWindowContext);
        SDL_DestroyWindow(sWindow);
        SDL_Quit();
    } else {
        eglTerminate(sDevice);
    }
}

bool Display::HasWindow() {
    return sWindow != nullptr;
}

Texture& Display::Screen() {
    // Only the width decides, so a render size of 0 goes back to the device's. When the size
    // changes the texture is replaced, so a reference from an earlier call must not be kept.
    const glm::ivec2 size = sSize.x > 0 ? sSize : glm::ivec2(Device::Get().ScreenWidth, Device::Get().ScreenHeight);
    if (!sScreen || sScreen->Width() != size.x || sScreen->Height() != size.y) {
        sScreen = Texture::Create(size.x, size.y);
    }
    return *sScreen;
}

std::shared_ptr<Texture> Display::Snapshot() {
    if (!Gl::sReady || sDrawn == 0) {
        return nullptr;
    }
    auto copy = Texture::Create(Screen().Width(), Screen().Height());
    DrawList::Copy(Screen(), *copy);
    return copy;
}

void Display::SetScreen(int pWidth, int pHeight, bool pIsFull) {
    Device& device = Device::Get();
    device.ScreenWidth = pWidth;
    device.ScreenHeight = pHeight;
    device.SafeArea = {0, 0, pWidth, pHeight};
    if (sWindow) {
        SDL_SetWindowFullscreen(sWindow, pIsFull ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    }
}

bool Display::IsFullScreen() {
    // SDL's desktop flag contains the bit of ordinary full screen, so either kind counts.
    return sWindow && (SDL_GetWindowFlags(sWindow) & SDL_WINDOW_FULLSCREEN_DESKTOP) != 0;
}

void Display::SetRenderSize(int pWidth, int pHeight) {
    sSize = {pWidth, pHeight};
}

void Display::TakeEvents() {
    if (!sWindow) {
        return;
    }
    int width, height;
    SDL_GetWindowSize(sWindow, &width, &height);
    // In window units, as SDL reports the mouse, while Show fits the same picture in pixels. Both
    // use Fitted, so that input and picture agree.
    SDL_Rect place = Fitted(width, height);
    InputFeed::SetWindowArea({place.x, place.y}, {place.w, place.h}, {width, height});
    for (SDL_Event event; SDL_PollEvent(&event);) {
        if (event.type == SDL_QUIT) {
            Application::Get().QuitRequested = true;
        } else if (event.type == SDL_APP_LOWMEMORY) {
            Application::Get().LowMemory();
        } else if (event.type == SDL_WINDOWEVENT) {
            TakeWindowEvent(event.window);
        } else {
            InputFeed::Take(event);
        }
    }
}

void Display::WaitWhileMinimized() {
    while (sWindow && SDL_GetWindowFlags(sWindow) & SDL_WINDOW_MINIMIZED && !Application::Get().QuitRequested) {
        // With null the event stays in the queue for TakeEvents. The timeout has the window's
        // state looked at again even when no event comes.
        SDL_WaitEventTimeout(nullptr, 100);
        TakeEvents();
    }
}

void Display::Draw() {
    if (!Gl::sReady) {
        return;
    }
    GLuint timer = sTimers[sDrawn++ % 2];
    // The two timers take turns, so from the third call on this one holds the time of two calls
    // ago. It has to be read before glBeginQuery starts it anew; reading the last call's instead
    // would more often wait for the device.
    if (sDrawn > 2) {
        GLuint nanoseconds = 0;
        glGetQueryObjectuiv(timer, GL_QUERY_RESULT, &nanoseconds);
        sLast.GpuMilliseconds = nanoseconds / 1e6;
    }
    glBeginQuery(GL_TIME_ELAPSED_EXT, timer);
    DrawList().Run(Screen(), ClearMode::Color, {0, 0, 0, 1});
    std::span<Camera* const> cameras = Camera::All();
    // Goes through a copy, since rendering runs handlers that may enable or disable cameras and so
    // change the list behind the span.
    for (Camera* camera : std::vector<Camera*>(cameras.begin(), cameras.end())) {
        try {
            camera->Render();
        } catch (...) {
            // A camera that fails neither keeps the later ones from drawing nor leaves the timer
            // query open.
            Log::CurrentException("camera " + camera->Owner().Name, camera->Owner().InstanceId());
        }
    }
    glEndQuery(GL_TIME_ELAPSED_EXT);
}

void Display::Show() {
    if (!sWindow) {
        return;
    }
    int width, height;
    SDL_GL_GetDrawableSize(sWindow, &width, &height);
    SDL_Rect place = Fitted(width, height);
    Texture& screen = Screen();
    Gl::Target(screen);
    // Only the drawing side changes to the window; the blit must still read from the screen.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // A scissor left over from drawing would cut both the clearing and the blit. The clearing
    // blackens the bars around the picture.
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glBlitFramebuffer(0, 0, screen.Width(), screen.Height(), place.x, place.y, place.x + place.w, place.y + place.h,
                      GL_COLOR_BUFFER_BIT, GL_LINEAR);
    SDL_GL_SwapWindow(sWindow);

    // At a rate of 50 the step is 20 ms: a frame due at 100 that wakes at 101 is followed by one
    // at 120, not 121. After a long frame the present time wins, so lost frames are not made up
    // for in a burst. A rate of 0 or less sets no limit.
    if (int rate = Clock::TargetFrameRate(); rate > 0) {
        // By a timetable: counted from when it began, each frame would be later than the last, and pictures be missed.
        sNextFrame = std::max(sNextFrame + std::chrono::nanoseconds(1'000'000'000 / rate), Steady::now());
        std::this_thread::sleep_until(sNextFrame);
    }
}

void Display::RunFrame(bool pIsSeen) {
    sFrameBegin = Steady::now();
    Gl::sCounted = {};
    Clock::Tick();
    TakeEvents();
    InputFeed::Update();
    World::Update();
    if (pIsSeen) {
        Draw();
    }
    World::EndFrame();
    // Taken before Show, so that waiting for the display or the frame rate does not count as work.
    Gl::sCounted.CpuMilliseconds = Milliseconds(Steady::now() - sFrameBegin);
    // Draw has put the device's time into sLast, which the next line overwrites as a whole, so it
    // is carried over. In a frame that is not drawn the older value stays.
    Gl::sCounted.GpuMilliseconds = sLast.GpuMilliseconds;
    sLast = Gl::sCounted;
    if (pIsSeen) {
        Show();
    }
}

const Display::Statistics& Display::LastFrame() {
    return sLast;
}

}  // namespace Engine
