#pragma once

#include "telemetry/tracker/EventData.h"

namespace KELV_SDK {

/// The tracker's small things in a file of their own, for when there is no database: all but the user's properties.
namespace WexoFallbackSimpleStore {

SimpleData Load();
void Save(const SimpleData& pData);
void ClearAll();

}  // namespace WexoFallbackSimpleStore
}  // namespace KELV_SDK
