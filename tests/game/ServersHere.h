#pragma once

#include "engine/core/Device.h"
#include "platform/AdjustMgr.h"
#include "platform/IAPManager.h"
#include "platform/Services.h"
#include "platform/VeyraAnalyseSystem.h"
#include "telemetry/logcollect/TqFileUpload.h"
#include "telemetry/logcollect/TqReporter.h"
#include "tools/peers/Peers.h"

namespace Tolvar {

/// A phone with a network, and all servers that the game speaks to. They are there for the next start.
struct ServersHere {
    ServersHere() {
        Forget();
        Services::Get().UseTestServer(Peers.Url());
        Engine::Device::Get().Network = Engine::Reachability::Local;
        Engine::Device::Get().UniqueId = "tester";
    }
    ~ServersHere() {
        Forget();
        Services::Get() = mShipped;
        Engine::Device::Get().UniqueId.clear();
    }
    /// Services begin anew, as in a program that has just started.
    static void Forget() {
        AdjustMgr::ResetStatic();
        AttributionService::Use(nullptr);
        Veyra::Store::IAPManager::ResetStatic();
        StoreService::Use(nullptr);
        VeyraAnalyseSystem::Reset();
        Tq::TqReporter::Reset();
        Tq::TqFileUpload::Reset();
    }

    Engine::Peers Peers;

private:
    const Services mShipped = Services::Get();
};

}  // namespace Tolvar
