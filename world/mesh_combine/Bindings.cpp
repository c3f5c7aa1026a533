/*
 * Makes the mesh combining components known to the engine by name and offers two bake functions to
 * Lua; RegisterCombinedMeshes is the entry, and hands BindCombined to LuaMgr as a pointer instead
 * of calling it.
 */
#include "world/Bindings.h"

#include "lua/LuaMgr.h"
#include "world/mesh_combine/CharacterBakerTools.h"
#include "world/mesh_combine/CharacterMeshBakeController.h"

using namespace Engine;

namespace Tolvar {
namespace {

void BindCombined(Script& pScript) {
    using Combined = MeshCombineLib::CharacterMeshBakeController;
    // Both are non-static members, so a call needs a controller besides the character to bake.
    pScript.Table("LuaHelper")
        .Function("BakeSingleInstance", &Combined::BakeSingleInstance)
        .Function("BakeMultiInstance", &Combined::BakeMultiInstance);
}

}  // namespace

void RegisterCombinedMeshes() {
    RegisterComponent<MeshCombineLib::CharacterBakerControllerInEditor>("CharacterBakerControllerInEditor");
    RegisterComponent<MeshCombineLib::CharacterMeshBakeController>("CharacterMeshBakeController");
    RegisterComponent<MeshCombineLib::CharacterMultiMeshCombined>("CharacterMultiMeshCombined");
    RegisterComponent<MeshCombineLib::CharacterSingleMeshCombined>("CharacterSingleMeshCombined");
    RegisterComponent<MeshCombineLib::MeshCombiner>("MeshCombiner");
    LuaMgr::Offer(&BindCombined);
}

}  // namespace Tolvar
