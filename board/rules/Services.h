#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

/// Gives a board the services that know the rules. With pSource, whose board it copies, they remember what its services
/// remember; otherwise nothing, also on a board that had some.
void AddServices(EcsEnv& pEnv, const EcsEnv* pSource = nullptr);

}  // namespace Tolvar::Eliminate
