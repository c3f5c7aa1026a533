#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar {

/// Everything on a board at one moment. It can be written down on any thread while the board plays on:
///
///     {"Tick":31,"RandomSeed":7,"RandomLastIndex":212,"Content":[
///         {"EntityIndex":0,"States":[{"Name":"GridPos","Data":"[[3,4]]","Type":"Tolvar::Eliminate::GridPos"}, …]}, …]}
///
/// Data is what the component holds, field by field. What only points to other things, or to a view, is left out.
class DataStates {
public:
    explicit DataStates(Eliminate::EcsEnv& pEnv);
    std::string ToJson() const;

    const int Tick;

private:
    const int mRandomSeed, mRandomLastIndex;
    const Eliminate::LogicContext mContent;
};

}  // namespace Tolvar
