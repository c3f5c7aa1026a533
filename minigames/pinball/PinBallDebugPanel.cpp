/*
 * Lets the configuration be tuned while the game runs and keeps chosen values in the settings.
 * ToggleVisibility, reached by quick clicks on the title, by Escape or by the window's own button,
 * makes a TuningWindow on first use and then switches it on and off. The window writes straight
 * into the shared configuration, so a change holds from the next read on, while SaveCurrentConfig
 * is what stores it. Saving, loading and deleting all go through ForSaved and so cover the same
 * fields and keys.
 */
#include "minigames/pinball/PinBallDebugPanel.h"

#include "engine/core/Clock.h"
#include "engine/core/Settings.h"
#include "engine/input/Input.h"
#include "minigames/pinball/PinBallGameManager.h"

#include <typeinfo>

using Engine::Settings;

namespace PinBall {
namespace {

// Calls with each number and switch of the configuration, and the key that it is saved under.
template <class Call>
void ForSaved(const Call& pCall) {
    // Without a configuration nothing is called, so loading, saving and resetting then do nothing.
    if (PinBallConfig* config = PinBallGameManager::Config()) {
        for (const Engine::DescribedField& field : Engine::Fields::Of(*config)) {
            const auto callFor = [&]<class T>(std::type_identity<T>) {
                // This check makes the cast below valid, and a field passes it for one of the
                // three types at most. Vectors, colours and nested rules match none and are passed
                // over.
                if (*field.Type == typeid(T)) {
                    pCall("PinBallCfg_" + field.Name, *reinterpret_cast<T*>(field.Address));
                }
            };
            callFor(std::type_identity<float>());
            callFor(std::type_identity<int>());
            callFor(std::type_identity<bool>());
        }
    }
}

/// The window itself, there while the panel is open.
class TuningWindow : public Engine::DebugGui {
    static void Rule(const std::string& pTitle, DynamicDeflectionRule& pRule) {
        if (Section(pTitle)) {
            // Added to each label, so that the same control is labelled differently in each of the
            // two rules.
            const std::string id = "##" + pTitle;
            Toggle("启用" + id, pRule.enable);
            Slider("触发剩余块数" + id, pRule.triggerRemainingBlocks, 0, 100);
            Slider("弹珠消耗阈值" + id, pRule.triggerBallCostThreshold, 1, 999);
            Slider("反弹角度阈值(度)" + id, pRule.triggerReboundAngleDeg, 0, 180, 1);
            Slider("普通弹珠偏转(度)" + id, pRule.normalDeflectDeg, 0, 45, 1);
            Slider("无敌弹珠偏转(度)" + id, pRule.invincibleDeflectDeg, 0, 45, 1);
        }
    }

    void OnGui() override {
        const Window window("PinBall 调试面板");
        PinBallConfig* config = PinBallGameManager::Config();
        // The window can be open while there is no configuration, and then shows this line alone.
        if (!config) {
            return Text("PinBallConfig 未配置！");
        }
        PinBallConfig& c = *config;
        if (Section("弹珠参数")) {
            Slider("最小速度", c.minSpeed, 1, 50, 1);
            Slider("最大速度", c.maxSpeed, 1, 50, 1);
            Slider("碰撞加速倍率", c.speedGainPerHit, 0, 0.5f);
            Slider("重力系数", c.gravityZ, 0, 100, 1);
            Slider("最大弹珠数", c.maxActiveMarbles, 1, 500);
            Toggle("弹珠间保持速度", c.preserveSpeedOnBallCollision);
        }
        if (Section("炮台参数")) {
            // The two ranges meet at 0, so the sliders can't bring minAngle above maxAngle.
            Slider("最小角度", c.minAngle, -90, 0, 1);
            Slider("最大角度", c.maxAngle, 0, 90, 1);
        }
        if (Section("棋盘参数")) {
            Slider("格子X大小", c.cellSizeX, 0.1f, 2);
            Slider("格子Z大小", c.cellSizeZ, 0.1f, 2);
            Slider("密度参考值", c.densityReference, 0.05f, 4);
            Text("铺底参数:");
            Field("上铺底", c.padTop, 0, 100);
            Field("下铺底", c.padBottom, 0, 100);
            Field("左铺底", c.padLeft, 0, 100);
            Field("右铺底", c.padRight, 0, 100);
        }
        if (Section("准线参数")) {
            Color("准线颜色", c.lineColor);
            Color("反弹点颜色", c.bouncePointColor);
            Slider("反弹点大小", c.bouncePointSize, 0.1f, 2);
            Slider("线段大小", c.dotSize, 0.1f, 2);
            Slider("线段间距", c.dotSpacing, 0.05f, 2);
            Slider("末端间距倍率", c.dotSpacingEndMultiplier, 1, 3);
            Slider("反弹段末端透明度", c.postBounceEndAlpha, 0, 1);
            Slider("反弹段末端尺寸", c.postBounceEndScale, 0.1f, 1);
            Slider("命中点防重叠", c.hitPointSpacingThreshold, 1, 2);
            Slider("反弹段最大距离", c.postBounceMaxDistance, 1, 50, 1);
            Slider("反弹段最大下坠角度", c.postBounceMaxDropAngle, 0, 90, 1);
        }
        if (Section("道具参数")) {
            Field("炸弹爆炸直径(格)", c.bombExplosionDiameter, 1, 20);
            Slider("无敌弹珠半径倍率", c.invincibleRadiusMultiplier, 1, 3);
            Slider("彩虹拖尾Hue范围", c.invincibleTrailHueRange, 0, 360, 1);
        }
        if (Section("连击参数")) {
            Slider("连击超时(秒)", c.comboTimeout, 0, 5);
        }
        if (Section("动态偏离/偏向")) {
            Toggle("启用动态偏离", c.enableDynamicDeflection);
            // While the switch is off the rules are hidden but keep their values.
            if (c.enableDynamicDeflection) {
                Rule("偏离规则 (Deviate)", c.dynamicDeviateRule);
                Rule("偏向规则 (Tendency)", c.dynamicTendencyRule);
            }
        }
        if (Section("多发配置")) {
            Field("一次发射颗数", c.burstCount, 1, 10);
            Slider("连续发射间隔(秒)", c.burstInterval, 0, 1, 3);
        }
        PinBallDebugPanel* panel = PinBallDebugPanel::Instance;
        // The panel is checked first, so without one the button isn't even made.
        if (panel && Button("重置默认值")) {
            panel->ResetToDefaults();
        }
        if (panel && Button("保存配置")) {
            panel->SaveCurrentConfig();
        }
        if (panel && Button("隐藏面板")) {
            // Switches the window off from within its own OnGui, which is why it comes after all
            // the other controls.
            panel->ToggleVisibility();
        }
    }
};

}  // namespace

void PinBallDebugPanel::OnTitleClick() {
    const double now = Engine::Clock::Time();
    // A gap of more than 1.5 seconds starts the count again. After a click at second 0 that counts
    // as 1, those at 1 and 3 count as 2 and again 1, since the last gap is 2.
    mClicks = now - std::exchange(mLastClick, now) > 1.5 ? 1 : mClicks + 1;
    if (mClicks == 10) {
        mClicks = 0;
        ToggleVisibility();
    }
}

void PinBallDebugPanel::ToggleVisibility() {
    mIsVisible = !mIsVisible;
    // Made on first use and kept, so that later calls just switch it.
    if (!mWindow) {
        mWindow = &Owner().Add<TuningWindow>();
    }
    mWindow->SetEnabled(mIsVisible);
    Settings::Get().SetInt("PinBallCfg_PanelVisible", mIsVisible);
    if (PinBallGameManager* manager = PinBallGameManager::Instance) {
        manager->OnVisibilityChanged(mIsVisible);
    }
}

void PinBallDebugPanel::OnUpdate() {
    // Escape closes the panel but never opens it.
    if (mIsVisible && Engine::Input::KeyDown(Engine::Key::Escape)) {
        ToggleVisibility();
    }
}

void PinBallDebugPanel::LoadSavedConfig() {
    ForSaved([]<class T>(const std::string& pKey, T& pField) {
        // A key that was never saved leaves the field as the configuration has it.
        if (Settings::Get().Has(pKey)) {
            if constexpr (std::is_same_v<T, float>) {
                pField = Settings::Get().GetFloat(pKey);
            } else {
                // Switches are stored as 0 or 1 and come back through this cast. The split by type
                // must match the one in SaveCurrentConfig.
                pField = static_cast<T>(Settings::Get().GetInt(pKey));
            }
        }
    });
}

void PinBallDebugPanel::SaveCurrentConfig() {
    // Lives to the end of the method, so that it spans all the writes.
    const Settings::OneWrite together;
    ForSaved([]<class T>(const std::string& pKey, const T& pField) {
        if constexpr (std::is_same_v<T, float>) {
            Settings::Get().SetFloat(pKey, pField);
        } else {
            Settings::Get().SetInt(pKey, pField);
        }
    });
}

void PinBallDebugPanel::ResetToDefaults() {
    const Settings::OneWrite together;
    // Deletes the stored values and leaves the configuration in memory as it is. The key for the
    // panel's visibility belongs to no field and stays.
    ForSaved([](const std::string& pKey, const auto&) { Settings::Get().Delete(pKey); });
}

}  // namespace PinBall
