#pragma once

namespace Tolvar::Guide {

/// Makes the components of this folder known to templates, and to scripts what they may call. To be called before
/// LuaMgr starts.
void RegisterGuide();

}  // namespace Tolvar::Guide
