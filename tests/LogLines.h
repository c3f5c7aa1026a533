#pragma once

#include "engine/core/Log.h"

#include <vector>

namespace Engine {

/// What is logged while this lives, from a level on.
class LogLines : public std::vector<std::string> {
public:
    explicit LogLines(LogLevel pLeast = LogLevel::Info)
        : mListener(Log::AddListener([this, pLeast](const LogEntry& pEntry) {
              if (pEntry.Level >= pLeast) {
                  emplace_back(pEntry.Text);
              }
          })) {}
    LogLines(const LogLines&) = delete;
    ~LogLines() { Log::RemoveListener(mListener); }

private:
    const int mListener;
};

}  // namespace Engine
