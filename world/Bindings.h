#pragma once

namespace Tolvar {

/// Makes the home world known to templates and scripts. To be called before LuaMgr starts.
void RegisterWorld();

}  // namespace Tolvar
