#pragma once

namespace GamePerformanceProfiling {

/// Makes the profiling components known to templates, and to plans all that they can name.
void RegisterProfiling();

}  // namespace GamePerformanceProfiling
