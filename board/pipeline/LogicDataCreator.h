#pragma once

namespace Tolvar::Eliminate {

class EcsEnv;

/// Makes the board of a level, and takes it away again.
namespace LogicDataCreator {

/// The environment has the level already; see PrepareLevelData. Its board must be empty.
void Create(EcsEnv& pEnv);

/// Nothing stays, so that the next level begins as on a board that has never been played.
void Release(EcsEnv& pEnv);

/// Only the grids and the managers of the level stay: the bonus game fills the board anew.
void ClearBoard(EcsEnv& pEnv);

}  // namespace LogicDataCreator
}  // namespace Tolvar::Eliminate
