-- How the difficulty follows the player; the compiled side asks for it and tells what it has done.
DDAMgr = {index = 0, version = 0}

function DDAMgr.GetTestId() return Player.abTestId end
function DDAMgr.SetTestId(id)
    Player.Change(function() Player.abTestId = id end)
end

-- The index belongs to the level that is being tried.
function DDAMgr.GetDDAIndex(level) return DDAMgr.index end
function DDAMgr.GetDDAVersion() return DDAMgr.version end
function DDAMgr.SetDDAVersion(version) DDAMgr.version = version end
