/*
 * Gives the mini-games short ways to sounds, vibration and pooled objects, fits a camera to tall
 * screens, and reads loosely typed script values. The readers answer a value of another type with
 * a fallback or an empty result. ToTriple builds on ToList, which takes script tables as well as
 * C++ lists.
 */
#include "minigames/Common.h"

#include "config/Scalars.h"
#include "engine/render/Camera.h"
#include "framework/core/ZelDriver.h"
#include "lua/LuaMgr.h"
#include "resources/IResService.h"
#include "ui/Feedback.h"

#include <cmath>

using ZelFramework::Value;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::MiniGames {

int PlaySound(int pSound) {
    return pSound > 0 ? Feedback::Get().PlaySound(pSound) : -1;
}
void Vibrate(VibrateType pType) {
    Feedback::Get().PlayVibrate(pType);
}

Engine::SceneObject* Spawn(std::string_view pTemplate, Engine::SceneObject* pParent) {
    return ZelDriver::GlobalResSvc->Instantiate(std::string(pTemplate), {pParent});
}
void Release(Engine::SceneObject* pObject) {
    if (pObject && ZelDriver::GlobalResSvc) {
        ZelDriver::GlobalResSvc->ReleaseInstance(pObject);
    }
}

void WholeWidth::OnWake() {
    auto& camera = *Owner().Get<Engine::Camera>();
    const glm::vec2 size = camera.PixelSize();
    // At 1080 by 2400 this is 2400 / 1080 * 9 / 16 = 1.25; at 9:16 or wider it stays 1. The
    // camera's values are multiplied in place, so a second run would widen the view again.
    const float taller = std::max(size.y / size.x * 9 / 16, 1.0f);
    camera.OrthographicSize *= taller;
    // The visible height follows the tangent of half the angle, so 60 degrees at 1.25 become about
    // 71.6, not 75.
    camera.FieldOfView = 2 * glm::degrees(std::atan(std::tan(glm::radians(camera.FieldOfView / 2)) * taller));
}

int ToInt(const Value& pValue, int pOtherwise) {
    if (pValue.Is<int64_t>()) {
        const double number = pValue.As<double>();
        return std::abs(number) < 9e18 ? static_cast<int>(pValue.As<int64_t>()) : pOtherwise;
    }
    if (pValue.Is<std::string>()) {
        return Json2Bytes::ParseScalar<int>(pValue.As<std::string>()).value_or(pOtherwise);
    }
    return pOtherwise;
}

std::vector<Value> ToList(const Value& pValue) {
    using List = std::vector<Value>;
    if (pValue.Is<std::shared_ptr<List>>()) {
        return *pValue.As<std::shared_ptr<List>>();
    }
    if (!pValue.Is<std::shared_ptr<Engine::ScriptRef>>()) {
        return {};
    }
    // The table is put under a key of a fresh table because Get reads what lies under a key as a
    // List.
    const Engine::ScriptRef holder = LuaMgr::LuaEnv->NewTable();
    holder.Set("list", *pValue.As<std::shared_ptr<Engine::ScriptRef>>());
    return holder.Get<List>("list").value_or(List());
}

std::array<Value, 3> ToTriple(const Value& pValue) {
    const std::vector<Value> list = ToList(pValue);
    std::array<Value, 3> triple;
    std::copy_n(list.begin(), std::min<size_t>(list.size(), 3), triple.begin());
    return triple;
}

}  // namespace Tolvar::MiniGames
