#include "engine/scene/Object.h"

namespace Engine {
namespace {

std::vector<uint32_t> sFreeSlots;
int sLastInstanceId = 0;

}  // namespace

Object::Object() : mInstanceId(++sLastInstanceId) {
    if (sFreeSlots.empty()) {
        mSlot = static_cast<uint32_t>(sSlots.size());
        sSlots.push_back({nullptr, 1});
    } else {
        mSlot = sFreeSlots.back();
        sFreeSlots.pop_back();
    }
    mGeneration = sSlots[mSlot].mGeneration;
    sSlots[mSlot].mObject = this;
}

Object::~Object() {
    Expire();
}

void Object::Expire() {
    Slot& slot = sSlots[mSlot];
    if (slot.mObject == this) {
        slot.mObject = nullptr;
        ++slot.mGeneration;
        sFreeSlots.push_back(mSlot);
    }
}

}  // namespace Engine
