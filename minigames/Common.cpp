#include "minigames/Common.h"

#include "framework/core/ZelDriver.h"
#include "lua/LuaMgr.h"
#include "resources/IResService.h"
#include "ui/Feedback.h"

#include <charconv>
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

int ToInt(const Value& pValue, int pOtherwise) {
    if (pValue.Is<int64_t>()) {
        const double number = pValue.As<double>();
        return std::abs(number) < 9e18 ? static_cast<int>(pValue.As<int64_t>()) : pOtherwise;
    }
    if (pValue.Is<std::string>()) {
        const auto text = pValue.As<std::string>();
        const size_t first = text.find_first_not_of(" \t\n\r"), last = text.find_last_not_of(" \t\n\r");
        if (first != std::string::npos) {
            int number = 0;
            const char* end = text.data() + last + 1;
            const char* begin = text.data() + first;
            begin += *begin == '+' && begin + 1 < end && begin[1] != '-';
            if (const auto read = std::from_chars(begin, end, number); read.ec == std::errc() && read.ptr == end) {
                return number;
            }
        }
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
