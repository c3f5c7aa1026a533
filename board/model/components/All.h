#pragma once

// All components, for code that handles every one alike. Rules include only the headers that they use.
#include "board/model/components/Cells.h"
#include "board/model/components/Grids.h"
#include "board/model/components/Managers.h"
#include "board/model/components/Obstacles.h"
#include "board/model/components/Props.h"
