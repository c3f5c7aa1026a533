#pragma once

namespace Engine {

/// Returns when no Job waits or runs any more. The program calls it at its end: jobs use what is gone after that.
void FinishJobs();

}  // namespace Engine
