/*
 * Sets up the engine for one test and takes it down again: a fixed clock, a display, a camera and
 * a canvas under which Add puts objects made from template text. Time passes only when a test runs
 * frames, so it decides how far an animation gets between two checks. The device, clock and
 * display are shared by the whole process, which is why the destructor resets the input and quits
 * the world.
 */
#pragma once

#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "framework/core/ZelDriver.h"
#include "resources/ResService.h"

/// A canvas on a screen of 400 by 400 pixels, a unit a pixel, and a finger.
struct ListScene {
    Engine::SceneObject* mRoot = nullptr;

    ListScene() {
        using namespace Engine;
        Device::Get().ScreenWidth = Device::Get().ScreenHeight = 400;
        Clock::StartFixed();
        ZelFramework::Core::ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
        Display::Open(false);
        RegisterUi();
        SceneObject::Create("camera")->Add<Camera>();
        mRoot = SceneObject::Create("canvas");
        mRoot->Add<Canvas>().ReferenceSize = {400, 400};
        mRoot->Add<EventSystem>();
        Frame();
    }
    ~ListScene() {
        Engine::InputFeed::Reset();
        Engine::World::Quit();
    }

    Engine::SceneObject* Add(const std::string& pTemplate) const {
        Engine::SceneObject* made = Engine::Templates::Parse(pTemplate, "test");
        Engine::SceneObject* copy = Engine::Templates::Copy(*made, mRoot);
        // The parsed object is only a pattern. What the caller gets is the copy under the canvas,
        // which belongs to the scene.
        made->DestroyNow();
        return copy;
    }

    static void Frame() { Engine::Display::RunFrame(); }
    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Frame();
        }
    }
    static void Drag(glm::vec2 pFrom, glm::vec2 pTo, int pFrames) {
        Engine::InputFeed::Press(pFrom);
        Frame();
        for (int i = 1; i <= pFrames; ++i) {
            // The last move lands exactly on pTo: from 100 to 300 in 4 frames the finger is at
            // 150, 200, 250 and 300. Press and release take a frame each besides.
            Engine::InputFeed::Move(pFrom + (pTo - pFrom) * static_cast<float>(i) / static_cast<float>(pFrames));
            Frame();
        }
        Engine::InputFeed::Release();
        Frame();
    }
};
