#pragma once

#include "framework/Ref.h"

namespace Tolvar::Eliminate {

class Entity;

/// How an entity is kept: in components, lists and whatever else outlives a call. LogicContext::Find looks it up, and
/// finds nothing once the entity is destroyed. A copied board understands the same references.
using EntityRef = ZelFramework::Ref<Entity>;

}  // namespace Tolvar::Eliminate
