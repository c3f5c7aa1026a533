/*
 * Plays letter animations on a label and checks, frame by frame, which letters show, where their
 * corners lie and which ends are told. A test changes the shared config, starts a play and then
 * runs frames. Expected values follow from 0.2 s per letter and 0.1 s between starts: a letter
 * takes two frames, and the next one begins when it is halfway. The animation's effect is read
 * from the label's own mesh, as places and alpha of its vertices.
 */
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "tests/engine/render/Picture.h"
#include "ui/text/TextAnimComp.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::FloatNear;
using testing::Pointwise;

namespace TextAnimationLib {
namespace {

/// A text whose letters are animated, in frames of a tenth of a second.
struct TextAnimTest : Engine::PictureTest {
    std::shared_ptr<AnimConfig> mConfig = std::make_shared<AnimConfig>();
    Engine::SceneObject* mObject = Engine::SceneObject::Create("text");
    Engine::Label* mLabel = nullptr;
    TextAnimComp* mAnim = nullptr;
    std::vector<std::string> mTold;

    TextAnimTest() {
        mObject->AddRect().SetSizeDelta({1000, 100});
        mLabel = &mObject->Add<Engine::Label>();
        mAnim = &mObject->Add<TextAnimComp>();
        mConfig->SingleCharAnimTime = 0.2f;
        mConfig->IntervalTime = 0.1f;
        mAnim->Config = mConfig;
    }
    void Play(const std::string& pText) {
        mLabel->SetText(pText);
        // Listeners hold for one play only, as the test with "again" shows, so they are added anew
        // each time.
        mAnim->SingleCharAnimCompletedEvent.Add(
            [this](const CharObject& pOne) { mTold.push_back(std::string(1, static_cast<char>(pOne.Content))); });
        mAnim->TotalAnimCompletedEvent.Add([this] { mTold.push_back("!"); });
        mAnim->PlayAnim();
    }
    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Engine::Clock::Tick(0.1);
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }
    /// The letters that can be seen.
    std::string Seen() {
        std::string seen;
        const Engine::TextLayout& layout = mLabel->Layout();
        for (const auto& one : layout.Characters) {
            if (one.Visible && layout.Meshes[0].Vertices[static_cast<size_t>(one.FirstVertex)].Color.A > 0) {
                seen += static_cast<char>(one.Code);
            }
        }
        return seen;
    }
    glm::vec3 Center(int pVisible) {
        // Four corners per visible letter, so spaces and line breaks do not count: after a leading
        // line break the o is number 0. Corners 0 and 2 lie opposite each other.
        const auto first = static_cast<size_t>(pVisible) * 4;
        const auto& vertices = mLabel->Layout().Meshes[0].Vertices;
        return (vertices[first].Position + vertices[first + 2].Position) * 0.5f;
    }
};

}  // namespace

TEST_F(TextAnimTest, LettersComeInTheirOrder) {
    mConfig->IsHideCharBeforeAnimBegin = true;
    struct Case {
        EScheduleType Order;
        const char* Text;
        std::vector<std::string> Seen;  // at the start, then after each frame
    };
    // Letters equally far from the middle begin together: "abcde" takes the steps c, bd, ae, while
    // "abcd" has two middle ones and is complete one frame sooner.
    for (const Case& one : {Case{EScheduleType::LeftToRight, "abc", {"a", "ab", "abc"}},
                            Case{EScheduleType::RightToLeft, "abc", {"c", "bc", "abc"}},
                            Case{EScheduleType::CenterToEdges, "abcde", {"c", "bcd", "abcde"}},
                            Case{EScheduleType::CenterToEdges, "abcd", {"bc", "abcd", "abcd"}},
                            Case{EScheduleType::EdgesToCenter, "abcde", {"ae", "abde", "abcde"}}}) {
        mConfig->ScheduleType = one.Order;
        Play(one.Text);
        std::vector<std::string> seen = {Seen()};
        for (int i = 0; i < 2; ++i) {
            Frames(1);
            seen.push_back(Seen());
        }
        EXPECT_EQ(seen, one.Seen) << one.Text;
    }
}

TEST_F(TextAnimTest, TellsOfEachEndOnce) {
    mConfig->IsJumpEmptyCharAnim = true;
    mConfig->IsHideCharAfterAllAnimEnd = true;
    Play("a b");
    Frames(3);
    // The space is told first because its animation is skipped; the b is not finished after 0.3 s.
    EXPECT_THAT(mTold, ElementsAre(" ", "a"));
    EXPECT_EQ(Seen(), "ab");
    Frames(3);
    EXPECT_THAT(mTold, ElementsAre(" ", "a", "b", "!"));
    EXPECT_EQ(Seen(), "");
}

TEST_F(TextAnimTest, AnEndMayBeginTheNextPlay) {
    Play("a");
    mAnim->TotalAnimCompletedEvent.Add([this] {
        // Added while the event is being told, this listener must survive into the new play while
        // the old ones go; otherwise "a" and "!" would come twice.
        mAnim->TotalAnimCompletedEvent.Add([this] { mTold.push_back("again"); });
        mAnim->PlayAnim();
    });
    Frames(8);
    EXPECT_THAT(mTold, ElementsAre("a", "!", "again"));
}

TEST_F(TextAnimTest, LettersMoveTurnAndGrow) {
    mConfig->Move = {.Enable = true, .Begin = {0, 40, 0}};
    mConfig->Scale = {.Enable = true, .Begin = glm::vec3(0), .End = glm::vec3(1)};
    mLabel->SetText("ab");
    const glm::vec3 rest = Center(0);
    const float width =
        mLabel->Layout().Meshes[0].Vertices[2].Position.x - mLabel->Layout().Meshes[0].Vertices[0].Position.x;
    Play("ab");
    EXPECT_FLOAT_EQ(Center(0).y, rest.y + 40);
    Frames(1);
    EXPECT_NEAR(Center(0).y, rest.y + 20, 1e-3);
    const auto& vertices = mLabel->Layout().Meshes[0].Vertices;
    EXPECT_NEAR(vertices[2].Position.x - vertices[0].Position.x, width / 2, 1e-3);
    // After a change the letters must be put back to where the animation stands, halfway, and
    // neither to their rest places nor to the start.
    mLabel->Changed();  // set anew: the animation goes on
    EXPECT_NEAR(Center(0).y, rest.y + 20, 1e-3);
    Frames(2);
    EXPECT_NEAR(Center(0).y, rest.y, 1e-3);
}

TEST_F(TextAnimTest, AnArcRisesInTheMiddle) {
    mConfig->Move.Enable = mConfig->Rotate.Enable = mConfig->EnableCamber = true;
    mConfig->CamberAngleBegin = 90;
    mLabel->SetText("ooo");
    const glm::vec3 left = Center(0), middle = Center(1);
    Play("ooo");
    const float half = middle.x - left.x;
    EXPECT_NEAR(Center(0).x, left.x, 0.01);
    EXPECT_NEAR(Center(0).y, left.y, 0.01);
    // A quarter circle over a chord of 2 * half has the radius half * sqrt(2), and its top stands
    // radius - half above the chord. The first letter, at the chord's end, stays where it is.
    EXPECT_NEAR(Center(1).y, middle.y + half * (std::sqrt(2.0f) - 1), 0.01);
    EXPECT_GT(Center(1).y, Center(2).y);
    Play("\no");  // one below the other has no arc
    EXPECT_TRUE(std::isfinite(Center(0).x));
}

TEST_F(TextAnimTest, BeginsAnewWhileItsWindowGrows) {
    Play("a");
    Frames(1);
    // Scaling begins the play anew: 0.3 s in all would have been enough for the 0.2 s, yet nothing
    // is told until two more frames have run, and then only once.
    mObject->SetLocalScale(2);
    Frames(2);
    EXPECT_TRUE(mTold.empty());
    Frames(2);
    EXPECT_THAT(mTold, ElementsAre("a", "!"));
}

}  // namespace TextAnimationLib
