/*
 * Reads the board rules and flight curves from their JSON files, by paths relative to the working
 * directory.
 */
#pragma once

#include "board/rules/Settings.h"

#include <fstream>
#include <sstream>

namespace Tolvar::Eliminate {

inline std::string ReadSource(const std::string& pPath) {
    std::stringstream text;
    text << std::ifstream(pPath).rdbuf();
    return text.str();
}

/// The rules that the game ships with.
inline std::shared_ptr<const BoardSettings> ShippedSettings() {
    // Read on the first call only; later callers share the same object.
    static const auto sSettings = BoardSettings::Read(ReadSource("assets/GameData/Config/BoardRules.json"),
                                                      ReadSource("assets/GameData/Config/FlightCurves.json"));
    return sSettings;
}

}  // namespace Tolvar::Eliminate
