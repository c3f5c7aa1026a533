/*
 * Drives the update window without a server: the fixture instantiates its template, the tests call
 * the offers directly and press buttons through Clicked. An offer hands back an answer that may
 * still be pending, so a test clicks, runs frames and only then reads the result. The settings
 * outlive a window, which is why they are wiped around each test.
 */
#include "engine/core/Clock.h"
#include "engine/core/Settings.h"
#include "engine/render/Display.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "game/GameRoot.h"
#include "game/ReGengXinController.h"

#include <gtest/gtest.h>

using namespace Tolvar;
using ZelFW::UpdateMsgType;

namespace {

class HotUpdateWindow : public testing::Test {
protected:
    HotUpdateWindow() {
        Engine::Clock::StartFixed();
        Engine::Display::Open(false);
        RegisterGame();
        // A language left in the settings would change the texts, so this comes before the window
        // is made.
        Engine::Settings::Get().DeleteAll();
        mObject = Engine::Templates::Instantiate("templates/start/template_ui_regengxin_view.json");
        mWindow = mObject->Get<ReGengXinController>();
    }
    ~HotUpdateWindow() override {
        Engine::Settings::Get().DeleteAll();
        Engine::World::Quit();
    }

    std::string Text(const char* pPath) const { return mObject->Find<Engine::Label>(pPath)->Text(); }
    bool Shows(const char* pPath) const { return mObject->Find(pPath)->Active(); }
    void Click(const char* pPath) const { mObject->Find<Engine::Button>(pPath)->Clicked(); }
    // Counts 60 frames to the second: 0.1 runs 6 of them and 0.3 runs 18.
    static void Run(double pSeconds) {
        for (int i = 0; i < pSeconds * 60; ++i) {
            Engine::Clock::Tick();
            Engine::World::Update();
            Engine::World::EndFrame();
        }
    }

    Engine::SceneObject* mObject;
    ReGengXinController* mWindow;
};

}  // namespace

TEST_F(HotUpdateWindow, AsksAndAnswers) {
    EXPECT_EQ(Text("TextDownloadInfo"), "Loading");
    EXPECT_FALSE(Shows("PopWnd"));

    auto forced = mWindow->OfferBigUpdate(UpdateMsgType::ForceBigUpdate);
    EXPECT_EQ(Text("PopWnd/TextTitle"), "New Version!");
    EXPECT_FALSE(Shows("PopWnd/BtnNo"));
    Click("PopWnd/BtnYes");
    // After 6 frames the mask is up and the answer still pending; the next 18 finish it.
    Run(0.1);
    EXPECT_TRUE(Shows("Mask"));
    EXPECT_FALSE(forced.Done());
    Run(0.3);
    EXPECT_TRUE(forced.Result());
    EXPECT_FALSE(Shows("PopWnd"));

    // 5,500,000 is 5.2 times 1,048,576, and only the whole part is told.
    auto optional = mWindow->OfferDownload(5'500'000, UpdateMsgType::NeedReGengXin);
    EXPECT_EQ(Text("TextDownloadInfo"), "Updating (0/5M)");
    EXPECT_EQ(Text("PopWnd/BtnNo/TextNo"), "Skip");
    EXPECT_TRUE(Shows("PopWnd/BtnNo"));
    EXPECT_FALSE(Shows("Mask"));
    Click("PopWnd/BtnNo");
    Run(0.4);
    EXPECT_FALSE(optional.Result());
    // One short of 1,048,576: the text names no size, and the answer is there without a click or a
    // frame.
    EXPECT_TRUE(mWindow->OfferDownload(1'048'575, UpdateMsgType::CanSkipReGengXin).Done());
    EXPECT_EQ(Text("TextDownloadInfo"), "Updating ");
}

TEST_F(HotUpdateWindow, SpeaksTwoLanguages) {
    Engine::Settings::Get().SetText("PlayerUseLanguage", "Indonesian");
    const auto retry = mWindow->OfferRetry();
    EXPECT_EQ(Text("PopWnd/TextTitle"), "Pembaruan Gagal!");
    EXPECT_EQ(Text("PopWnd/BtnYes/TextYes"), "Coba Lagi");
    Engine::Settings::Get().SetText("PlayerUseLanguage", "French");
    const auto low = mWindow->StorageLow();
    EXPECT_EQ(Text("PopWnd/TextTitle"), "存储空间不足标题");
}
