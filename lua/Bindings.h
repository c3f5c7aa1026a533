#pragma once

namespace Engine {
class Script;
}

/// What every script can use, besides what other modules offer.
namespace Tolvar {

void BindValues(Engine::Script& pScript);
/// Scene objects, their components, tweens.
void BindScene(Engine::Script& pScript);
/// Numbers of events and the like, and the part of LuaHelper that needs no board: events, timers, sequences, …
void BindServices(Engine::Script& pScript);
/// … assets, objects made from templates.
void BindHelpers(Engine::Script& pScript);
/// … what is awkward to do to objects and components from a script.
void BindObjectHelpers(Engine::Script& pScript);
/// … content that comes later.
void BindDownloads(Engine::Script& pScript);
/// … numbers that outlive the run, requests to the server.
void BindServer(Engine::Script& pScript);
/// … what the phone and its services do.
void BindPlatform(Engine::Script& pScript);
/// … what the game tells of itself, see SDKMgr, and of how it runs.
void BindTelemetry(Engine::Script& pScript);

}  // namespace Tolvar
