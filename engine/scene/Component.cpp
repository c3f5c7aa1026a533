#include "engine/scene/Component.h"

#include "engine/core/Log.h"
#include "engine/scene/Scene.h"

#include <map>

namespace Engine {
namespace {

std::map<std::string, const ComponentType*, std::less<>>& Registry() {
    static std::map<std::string, const ComponentType*, std::less<>> sRegistry;
    return sRegistry;
}

}  // namespace

void Component::SetEnabled(bool pEnabled) {
    mEnabled = pEnabled;
    UpdateLive();
}

int Component::StartRoutine(Task<> pRoutine) {
    if (!mOwner->Active()) {
        Log::Warning("A routine of " + mType->Name + " cannot run: " + mOwner->Name + " is inactive",
                     mOwner->InstanceId());
        return 0;
    }
    if (!mRoutines) {
        mRoutines = std::make_unique<Routines>();
    }
    return mRoutines->Start(std::move(pRoutine));
}

void Component::StopRoutine(int pId) {
    if (mRoutines) {
        mRoutines->Stop(pId);
    }
}

void Component::StopRoutines() {
    if (mRoutines) {
        mRoutines->StopAll();
    }
}

void Component::Wake() {
    if (!mAwake && mOwner->Active()) {
        mAwake = true;
        World::Call(*this, &Component::OnWake);
    }
}

void Component::UpdateLive() {
    if (!mOwner->Active()) {
        StopRoutines();
    }
    bool live = mAwake && mEnabled && mOwner->Active();
    if (live == mLive) {
        return;
    }
    mLive = live;
    if (live) {
        World::List(*this);
        World::Call(*this, &Component::OnEnable);
    } else {
        World::Call(*this, &Component::OnDisable);
    }
}

void Component::End() {
    if (mAwake) {
        mAwake = false;
        World::Call(*this, &Component::OnDestroy);
    }
}

const ComponentType* ComponentType::Find(std::string_view pName) {
    auto found = Registry().find(pName);
    return found == Registry().end() ? nullptr : found->second;
}

void ComponentType::Register(std::string_view pName, ComponentType& pType) {
    pType.Name = pName;
    Registry()[pType.Name] = &pType;
}

}  // namespace Engine
