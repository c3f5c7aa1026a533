#include "framework/core/ModuleBase.h"

namespace ZelFramework::Core {

void ModuleBase::Init() {
    InitServices();
    Internal_Init();
}

void ModuleBase::Dispose() {
    Internal_Dispose();
    for (auto& [type, service] : mServices) {
        service->Dispose();  // but it stays: this may be a call of its own
    }
    mUpdates.Clear();
}

}  // namespace ZelFramework::Core
