#pragma once

namespace Tolvar {

/// Makes the developers' tools known to scenes and scripts.
void RegisterDevTools();

}  // namespace Tolvar
