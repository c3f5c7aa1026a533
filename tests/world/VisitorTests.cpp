/*
 * Lets visitors walk, turn and hide on a small land while random calls interrupt them, and checks
 * that their callbacks come as often as they should. The fixture sets up the shared BuildMapMgr, a
 * camera and the avoidance that guests join by name; Guest then builds a visitor and puts it on a
 * cell. Time passes only in Frame, which ticks the clock, updates the world and ends the frame, in
 * that order. The random numbers start from fixed seeds, which helps to repeat a failing run.
 */
#include "engine/async/Task.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "tests/Times.h"
#include "world/camera/BuildCameraView.h"
#include "world/characters/CharacterController.h"
#include "world/characters/EntityView.h"
#include "world/map/BuildMapMgr.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <random>

using namespace Tolvar;
using Build::BuildMapMgr;
using Build::CellPoint;
using Engine::SceneObject;
using Visitor::EntityView;

namespace {

/// A small land with visitors who keep apart.
class Visitors : public testing::Test {
protected:
    static constexpr int Scope = 24;

    Visitors() {
        Engine::Clock::StartFixed();
        Engine::Random::Seed(1);
        map.OnInitConfig(25.6f, Scope);
        SceneObject *rig = SceneObject::Create("rig"), *eye = SceneObject::Create("3DCamera", rig);
        eye->Add<Engine::Camera>().OrthographicSize = 20;
        eye->SetAngles({BuildMapMgr::CAMERA_ANGLE, 0, 0});
        eye->SetPosition({0, 50, -50});
        map.OnSetBuildCamera(&rig->Add<Build::BuildCameraView>());
        ORCAController& avoidance = SceneObject::Create("characters")->Add<CharacterController>().Avoidance;
        avoidance.NeighborFieldCalculateFrameCount = 6;
        avoidance.NeighborFieldRange = 1.5f;
        avoidance.AgentTimeHorizon = 1;
        avoidance.ConstrainInsideGraph = true;
        avoidance.Configs = {std::make_shared<ORCAConfig>()};
        avoidance.Configs[0]->Map = {"guest"};
    }
    ~Visitors() override {
        Engine::World::Quit();
        Engine::StopForgotten();
    }

    static void Frame() {
        Engine::Clock::Tick();
        Engine::World::Update();
        Engine::World::EndFrame();
    }
    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Frame();
        }
    }
    // The view comes last, when Root, the PathAgent and the avoidance are in place. The name guest
    // is the one in the Map of the fixture's ORCAConfig.
    static EntityView& Guest(const CellPoint& pCell) {
        SceneObject* object = SceneObject::Create("guest");
        SceneObject::Create("Root", object);
        object->Add<Visitor::PathAgent>();
        CharacterController::Instance().Avoidance.TryAddAvoidanceAgent(*object, "guest");
        auto& view = object->Add<EntityView>();
        view.OnSetPos(BuildMapMgr::Instance().OnCellePointTo3D(pCell), true);
        return view;
    }

    BuildMapMgr& map = BuildMapMgr::Instance();
};

}  // namespace

TEST_F(Visitors, WhateverHappensOnTheWayEveryMoveIsToldOnceAndEverybodyArrives) {
    // Move goes up whenever the visitor is sent somewhere or its way is dropped. A callback keeps
    // the number it was made with, so a late report of an older move is caught by comparing the
    // two.
    struct Walk {
        EntityView* View;
        int Move = 0;  // the number of the latest move
        CellPoint Target;
        int Found = 0, Arrived = 0;  // how often each was reported
    };
    std::mt19937 random(7);
    const auto draw = [&](size_t pCount) { return static_cast<int>(random() % pCount); };
    for (int play = Times(8); play > 0; --play) {
        // Streets with houses between them; nobody walks through houses.
        const int street = 3 + draw(5);
        // A cell is walkable if its shifted x or y leaves 0 or 1 when divided by street: with 5,
        // houses are blocks of 3 by 3. The text goes row by row, x first. A shift of 1 moves the
        // streets by a cell, under the feet of whoever walks there.
        const auto cells = [&](int pShift) {
            std::string text;
            for (CellPoint cell; cell.y < Scope; ++cell.y) {
                for (cell.x = 0; cell.x < Scope; ++cell.x) {
                    text += (cell.x + pShift) % street < 2 || (cell.y + pShift) % street < 2 ? '1' : '0';
                }
            }
            return text;
        };
        map.OnSetPathCells(Scope, cells(0));
        Frames(3);
        const auto anywhere = [&] {
            CellPoint cell;
            do {
                cell = {draw(Scope), draw(Scope)};
            } while (!map.Paths()->CanWalk(cell));
            return cell;
        };
        // The callbacks keep references to the elements, so this vector must not grow.
        std::vector<Walk> walks(30);
        const auto go = [&](Walk& pWalk) {
            pWalk.Target = anywhere();
            // The counters and the number are set before the call, so a report made during it is
            // already judged by the new move.
            pWalk.Found = pWalk.Arrived = 0;
            const int move = ++pWalk.Move;
            pWalk.View->OnPathfinding(
                map.OnCellePointTo3D(pWalk.Target),
                [&pWalk, move](bool pIsFound) {
                    EXPECT_EQ(move, pWalk.Move) << "it was sent elsewhere";
                    EXPECT_TRUE(pIsFound);
                    ++pWalk.Found;
                },
                [&pWalk, this, move](bool) {
                    EXPECT_EQ(move, pWalk.Move) << "it was sent elsewhere";
                    ++pWalk.Arrived;
                    const float off = pWalk.View->OnGetDistance(map.OnCellePointTo3D(pWalk.Target));
                    EXPECT_LT(off, 0.9f) << "it arrives where it was sent";
                });
        };
        for (Walk& walk : walks) {
            walk.View = &Guest(anywhere());
            walk.View->OnSpeed(0.7f + 0.1f * static_cast<float>(draw(8)));
            go(walk);
        }
        // Cancelling and resetting raise Move, so that a later report of that way fails.
        // OnCanMove(false) is not taken back here, so the last round needs OnSetPos or
        // OnPathfinding to lift it.
        const std::function<void(Walk&)> happenings[] = {
            go,
            go,
            [](Walk& pWalk) { pWalk.View->OnCancelPathfinding(), ++pWalk.Move; },
            [](Walk& pWalk) { pWalk.View->ResetState(), ++pWalk.Move; },
            [](Walk& pWalk) { pWalk.View->OnCanMove(false); },
            [&](Walk& pWalk) { pWalk.View->OnLookAt(map.OnCellePointTo3D(anywhere())); },
            [&](Walk& pWalk) { pWalk.View->OnSetPos(map.OnCellePointTo3D(anywhere()), true); },
            [](Walk& pWalk) {
                pWalk.View->Owner().SetActive(false);
                Frame();
                pWalk.View->Owner().SetActive(true);
            },
            [&](Walk&) { map.OnSetPathCells(Scope, cells(draw(2))); },
        };
        for (int frame = 0; frame < 900; ++frame) {
            if (frame % 3 == 0) {
                happenings[static_cast<size_t>(draw(std::size(happenings)))](walks[static_cast<size_t>(draw(30))]);
            }
            // Taken after the happening, so that a jump by OnSetPos does not count as a step.
            std::vector<glm::vec3> before;
            for (const Walk& one : walks) {
                before.push_back(one.View->Owner().Position());
            }
            Frame();
            for (size_t i = 0; i < walks.size(); ++i) {
                const float step = glm::distance(before[i], walks[i].View->Owner().Position());
                EXPECT_TRUE(step < 0.08f) << "nobody jumps: " << step;
                EXPECT_LE(walks[i].Found, 1);
                EXPECT_LE(walks[i].Arrived, walks[i].Found);
            }
        }
        // Whoever was cancelled or now stands in a house might never report, so all are placed and
        // sent anew before arrivals are counted.
        map.OnSetPathCells(Scope, cells(0));
        Frames(3);
        for (Walk& walk : walks) {
            walk.View->OnSetPos(map.OnCellePointTo3D(anywhere()), true);
            go(walk);
        }
        int inHouses = 0, frames = 0;
        const auto isOver = [&] {
            return std::ranges::all_of(walks, [](const Walk& pWalk) { return pWalk.Arrived == 1; });
        };
        for (; !isOver() && frames < 60 * 60; ++frames) {
            Frame();
            for (const Walk& walk : walks) {
                inHouses += map.Paths()->CanWalk(walk.View->OnGetRealCell()) ? 0 : 1;
            }
        }
        EXPECT_TRUE(isOver()) << "somebody is stuck";
        // With 30 visitors, 3600 frames make 108000 looks, of which fewer than 108 may find
        // somebody in a house.
        EXPECT_LT(inHouses, frames * std::ssize(walks) / 1000) << "no more than a foot, where they turn";
        for (const Walk& walk : walks) {
            EXPECT_EQ(walk.Found, 1);
            // The guests have to go before walks does, because their callbacks refer to it; the
            // frame below comes in between for that.
            walk.View->Owner().Destroy();
        }
        Frame();
    }
}

TEST_F(Visitors, WhoeverHidesOrShowsThemIsToldOnce) {
    std::mt19937 random(5);
    EntityView& guest = Guest({3, 3});
    std::vector<int> told;
    const std::function<void()> hideOrShow = [&] {
        const bool isHidden = random() % 2 == 0;
        const float seconds = 0.1f * static_cast<float>(random() % 3);
        // number is the place that push_back fills below. It is an index and not a reference
        // because the vector grows, and the entry is made before OnHide so that a callback made
        // during that call finds it.
        const auto done = [&, number = told.size()] {
            ++told[number];
            if (random() % 4 == 0) {
                hideOrShow();  // the callback may ask for something else
            }
        };
        told.push_back(0);
        guest.OnHide(isHidden, done, seconds);
    };
    for (int i = 0; i < 3000; ++i) {
        // ResetState and newer requests may cut off older ones, whose callbacks are still due
        // exactly once.
        random() % 8 == 0 ? guest.ResetState() : hideOrShow();
        Frames(static_cast<int>(random() % 12));
    }
    Frames(120);
    EXPECT_TRUE(std::ranges::all_of(told, [](int pTimes) { return pTimes == 1; }));
}

TEST_F(Visitors, WhoeverWasSwitchedOffWhileTurningStillLooksThere) {
    EntityView& guest = Guest({3, 3});
    const glm::vec3 point = guest.Owner().Position() + glm::vec3(5, 0, 0);
    guest.OnLookAt(point);
    // The turn has begun but is not over when the guest is switched off; asking for the same point
    // again must still finish it.
    Frames(3);
    EXPECT_TRUE(guest.isLookAting());
    guest.Owner().SetActive(false);
    guest.Owner().SetActive(true);
    guest.OnLookAt(point);
    Frames(30);
    EXPECT_FALSE(guest.isLookAting());
    const glm::vec3 ahead = guest.Owner().Rotation() * glm::vec3(0, 0, 1);
    // An x above 0.99 means that the guest faces the point to within about 8 degrees.
    EXPECT_GT(ahead.x, 0.99f);
}
