/*
 * Steps AsyncService by hand and compares a compact record of what ran in which frame. Operators
 * are filled with actions and waits, then executed; actions, predicates and completions append
 * letters to mNotes, and Run adds a bar after each frame. There are two kinds, on update and on
 * routine, and they do not share the same timing: a delay of two frames passes on the first Run
 * frame for a routine but on the second for an update operator. Ended or deleted operators are
 * handed out again, so some tests compare addresses.
 */
#include "engine/core/Clock.h"
#include "framework/async/AsyncService.h"
#include "framework/core/ZelDriver.h"

#include <gtest/gtest.h>

namespace ZelFramework::Core {
namespace {

class Sequences : public testing::Test {
protected:
    // Run gives each tick its length, so no wait depends on real time.
    Sequences() { Engine::Clock::StartFixed(); }

    /// What was noted in each of the next frames, and "|" after each.
    std::string Run(int pFrames, double pSeconds = 0.01) {
        for (int i = 0; i < pFrames; ++i) {
            Engine::Clock::Tick(pSeconds);
            ++ZelDriver::CurEngineTick;
            Engine::Frame::Run(Engine::Phase::Update);
            mService.OnTimerUpdate();
            mNotes += '|';
        }
        // Hands over the notes and empties them. Whatever was noted before the call, for instance
        // by Execute(true), appears in front of the first bar.
        return std::exchange(mNotes, "");
    }

    AsyncOperator::Action Note(char pNote) {
        return [this, pNote] { mNotes += pNote; };
    }
    /// True at the pCount-th call.
    AsyncOperator::Predicate Nth(int pCount, char pNote = '?') {
        // The count lives in the closure and is changed by each call, so a predicate serves one
        // sequence only. It is true just once; later calls count below zero.
        return [=, this]() mutable {
            mNotes += pNote;
            return --pCount == 0;
        };
    }

    AsyncService mService;
    std::string mNotes;
};

TEST_F(Sequences, RunWhatIsOverInOneFrameAndWaitForTheRest) {
    mService.CreateAsyncOperatorOnUpdate()
        .Do(Note('a'))
        .DelayFrame(2)
        .Do(Note('b'))
        .DelayTime(0.02f, TimeUnit::Second)
        .Until(nullptr)
        .Until(Nth(2))
        .Execute(true, Note('!'));
    // Execute(true) runs at once up to the first wait. From the second frame on, "b" is noted,
    // 0.02 seconds take two frames of 0.01, the empty predicate holds nothing up, and the last one
    // is asked in frames four and five.
    EXPECT_EQ(mNotes, "a");
    // The first update only admits it.
    EXPECT_EQ(Run(6), "a|b||?|?!||");
}

TEST_F(Sequences, AskAtIntervals) {
    auto& everyFrames = mService.CreateAsyncOperatorOnRoutine();
    ZelDriver::CurEngineTick = 100;
    everyFrames.DoUntil(3, Nth(3, 'f')).Execute(true);
    EXPECT_EQ(Run(2), "f||");
    // The interval is measured by this counter. When it falls back from 102, the next ask comes at
    // once instead of waiting for the old number to be reached, and the one after it three frames
    // later.
    ZelDriver::CurEngineTick = 0;
    EXPECT_EQ(Run(5), "f|||f||");

    mService.CreateAsyncOperatorOnRoutine().DoUntil(0.01f, TimeUnit::Second, Nth(2, 't')).Execute(true, Note('!'));
    // A frame of 0.03 seconds holds several intervals of 0.01, and the asks are made up for within
    // it. All four are noted before the completion although the second already answers true.
    EXPECT_EQ(Run(2, 0.03), "tttt!||");
    mService.CreateAsyncOperatorOnRoutine().DoUntil(0, TimeUnit::Second, Nth(3, 't')).Execute(true, Note('!'));
    // An interval of zero must not ask endlessly within a frame.
    EXPECT_EQ(Run(3), "tt|t!||");
}

TEST_F(Sequences, RepeatAndMergeCopyActions) {
    auto& other = mService.CreateAsyncOperatorOnUpdate().Do(Note('x')).DelayFrame(2);
    // Repeat(0) leaves the actions as they are, and Repeat(2) means twice in all, not two more:
    // "abab". Merging appends copies, so "x" still runs after its source is deleted, and the last
    // Repeat doubles the whole, delays included.
    auto& all = mService.CreateAsyncOperatorOnUpdate().Do(Note('a')).Do(Note('b')).Repeat(0).Repeat(2).Merge(other);
    other.Delete();
    all.Repeat(2).Execute(false, Note('!'));
    EXPECT_EQ(Run(4), "ababx|ababx|!||");
}

TEST_F(Sequences, TheCompletionMayFillAndExecuteTheSameOperator) {
    for (auto* sequence : {&mService.CreateAsyncOperatorOnUpdate(), &mService.CreateAsyncOperatorOnRoutine()}) {
        // The completion refills the operator that is just ending. If that operator were cleared
        // or given back after its completion, "b" and "2" would be lost. The bars are dropped, as
        // only the order matters here.
        sequence->Do(Note('a')).Execute(false, [this, sequence] {
            mNotes += '1';
            sequence->DelayFrame(3).Do(Note('b')).Execute(false, Note('2'));
        });
        std::string notes = Run(4);
        std::erase(notes, '|');
        EXPECT_EQ(notes, "a1b2");
    }
}

TEST_F(Sequences, DeletedInsideItsOwnActionAnOperatorServesTheNextOne) {
    auto& first = mService.CreateAsyncOperatorOnRoutine();
    // The action deletes the operator it belongs to and goes on using its captures. The new
    // sequence gets the same object, so neither the remaining "x" nor the old completion may run
    // in it.
    first.Do([&] {
        mService.DeleteAsyncOperatorOnRoutine(first);
        auto& second = mService.CreateAsyncOperatorOnRoutine();
        EXPECT_EQ(&second, &first);
        second.Do(Note('b')).DelayFrame(2).Execute(true, Note('!'));
    });
    first.Do(Note('x')).Execute(true, Note('x'));
    EXPECT_EQ(Run(3), "b!|||");
}

TEST_F(Sequences, EndWithTheirServiceAlsoFromInside) {
    mService.CreateAsyncOperatorOnRoutine().DelayFrame(2).Do(Note('x')).Execute(true);
    // Disposes in the second frame. That has to stop the rest of this sequence, the update
    // operator after it and the routine still waiting, while the first routine has already noted
    // its "x".
    mService.CreateAsyncOperatorOnUpdate().DelayFrame(2).Do([&] { mService.Dispose(); }).Do(Note('x')).Execute(true);
    mService.CreateAsyncOperatorOnUpdate().DelayFrame(2).Do(Note('x')).Execute(true);
    mService.CreateAsyncOperatorOnRoutine().DelayFrame(9).Do(Note('x')).Execute(true);
    EXPECT_EQ(Run(1), "x|");
    EXPECT_EQ(Run(9), "|||||||||");
}

TEST_F(Sequences, WhatThrowsEndsOnlyItsOwnSequence) {
    const auto fail = [this] {
        mNotes += 'f';
        throw std::runtime_error("no");
    };
    auto& first = mService.CreateAsyncOperatorOnUpdate().DelayFrame(2).Do(fail).Do(Note('x'));
    first.Execute(true, Note('x'));
    mService.CreateAsyncOperatorOnUpdate().DelayFrame(2).Execute(true, fail);
    mService.CreateAsyncOperatorOnRoutine().DelayFrame(2).Do(fail).Execute(true, Note('x'));
    mService.CreateAsyncOperatorOnUpdate().DelayFrame(2).Do(Note('a')).Execute(true);
    // The routine fails in the first frame; in the second come a failing action, a failing
    // completion and the healthy sequence. No "x" appears: an action that throws also cancels the
    // completion.
    EXPECT_EQ(Run(4), "f|ffa|||");
    // Three update operators have ended, two of them by throwing, so the third one created is the
    // first again.
    mService.CreateAsyncOperatorOnUpdate();
    mService.CreateAsyncOperatorOnUpdate();
    EXPECT_EQ(&mService.CreateAsyncOperatorOnUpdate(), &first) << "what has ended so goes back, too";
}

TEST_F(Sequences, ADeletedOneStopsAtOnce) {
    // Nine asks are needed and only two are made, so without the deletion it would go on asking.
    auto& waiting = mService.CreateAsyncOperatorOnUpdate().Until(Nth(9));
    waiting.Execute(true);
    EXPECT_EQ(Run(2), "?|?|");
    mService.DeleteAsyncOperatorOnUpdate(waiting);
    EXPECT_EQ(Run(2), "||");
}

TEST_F(Sequences, GoBackAlsoWhenTheirCompletionEmptiesThem) {
    auto& onUpdate = mService.CreateAsyncOperatorOnUpdate();
    onUpdate.Execute(true, [&] { onUpdate.Delete(); });
    // An empty action is accepted and does nothing. Each completion deletes the operator that is
    // calling it, and the same object must still be handed out afterwards.
    auto& onRoutine = mService.CreateAsyncOperatorOnRoutine().Do(nullptr);
    onRoutine.Execute(true, [&] { onRoutine.Delete(); });
    Run(1);
    EXPECT_EQ(&mService.CreateAsyncOperatorOnUpdate(), &onUpdate);
    EXPECT_EQ(&mService.CreateAsyncOperatorOnRoutine(), &onRoutine);
}

TEST_F(Sequences, RunTasksThatEndWithTheOperator) {
    // Never ends by itself, so only the deletion of its operator can stop it. The notes come in as
    // a parameter because a coroutine keeps its parameters, but not the captures of its lambda.
    auto task = [](std::string& pNotes) -> Engine::Task<> {
        while (true) {
            pNotes += 't';
            co_await Engine::NextFrame();
        }
    };
    auto& sequence = mService.CreateAsyncOperatorOnUpdate();
    sequence.StartRoutine(task(mNotes));
    // The task starts without Execute and runs at once to its first wait, hence two notes before
    // the first bar.
    EXPECT_EQ(Run(2), "tt|t|");
    mService.DeleteAsyncOperatorOnUpdate(sequence);
    EXPECT_EQ(Run(2), "||");
}

}  // namespace
}  // namespace ZelFramework::Core
