-- Shows the lands of the home world to those who measure them. A land may be shown with everything built; the player's
-- progress stays as it is.
QuarnPerformanceAuditBridge = {}
local Bridge = QuarnPerformanceAuditBridge

local prepared  -- the land that will be shown so

function Bridge.GetState()
    return {CurrentLandId = HomeWorld.LandId(), IsSwitching = false, LoadComplete = true, FmodLoadComplete = true}
end

function Bridge.GetQuarnCatalog()
    local catalog = {}
    for id, row in pairs(Rows("Land")) do
        catalog[#catalog + 1] = {Id = id, Name = row.Name, IsOpen = WorldMap.CanReach(row)}
    end
    table.sort(catalog, function(one, other) return one.Id < other.Id end)
    return catalog
end

function Bridge.SwitchQuarn(id)
    if not Rows("Land")[id] then
        return false
    end
    HomeWorld.ShowLand(id, prepared == id)
    prepared = nil
    return true
end

function Bridge.PrepareFullProgress(id)
    prepared = id
    return id ~= HomeWorld.LandId() or Bridge.SwitchQuarn(id)
end

function Bridge.FocusQuarn(id)
    HomeWorld.LookAtAll()
    return id == HomeWorld.LandId()
end

function Bridge.SetCameraMoveEnabled(isEnabled)
    BuildMapMgr.SetCameraMoveAndZoomEnable(isEnabled)
    return true
end
