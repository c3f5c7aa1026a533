-- What the player sets up on a land himself: chosen in a window, moved with a finger, and put away again.
Decorations = {}

Player.Begin {home = {decorations = {}}}  -- {id = 3, x = 40, y = 52, turned = false, land = 100}

local placing  -- the one that is being moved: its view, row and record, which lies in Player once it stands

function Decorations.IsPlacing() return placing ~= nil end

-- What the player has comes first.
function Decorations.All()
    local rows = {}
    for _, row in pairs(Rows("GlobalDecoration")) do
        rows[#rows + 1] = row
    end
    local function place(row) return Cards.Count(row) > 0 and row.Order - #rows or row.Order end
    table.sort(rows, function(one, other) return place(one) < place(other) end)
    return rows
end

-- What the player has is free.
function Decorations.PriceOf(row) return Cards.Count(row) > 0 and 0 or math.tointeger(row.Cost) end

function Decorations.IconOf(row) return Rows("MetaAsset")[row.AssetID].Icon end

-- ---- Moving one

local function OnMoved(cells)
    local can, cannot = {}, {}
    for index, cell in ipairs(cells) do
        local list = Ground.IsFree(cell) and can or cannot
        list[#list + 1] = index - 1
    end
    placing.view:OnCanBuild(can, cannot)
    placing.view:OnSetDirection(placing.row.Scope, placing.row.Scope)
end

local function Begin(view, row, record, isNew)
    placing = {view = view, row = row, record = record, isNew = isNew, turned = record.turned}
    Ground.camera.isDrag = true
    view:OnSetDrag(true)
    OnMoved(view:GetWorldCells())
    LuaUIMgr.OpenWindowSyncSafe("Placing")
end

local function End()
    placing = nil
    Ground.camera.isDrag = false
end

-- Where it is now.
local function Settle()
    placing.view:OnSetDrag(false)
    Ground.Take(placing.view, true)
    End()
end

local function Add(record)
    local row = Rows("GlobalDecoration")[record.id]
    local asset = Rows("MetaAsset")[row.AssetID]
    local view = Ground.Add(EBuildingType.GlobalDecoration, row, row.Cells, asset)
    Ground.Picture(view, asset.DoneSprite, asset.DoneSpritePos)
    if record.turned then
        view:OnOverturn(true, row.Cells)
    end
    view:OnSetPos(record.x, record.y)
    view:OnSetCallBack(function()
        if not placing then
            Say("HoldToMove")
        end
    end, nil)
    view:OnSetGlobalDecorationCallBack(function(isPressing) view:OnShowTips(isPressing) end, nil, nil, function()
        if not placing then  -- a long press lifts it
            Ground.Take(view, false)
            Begin(view, row, record, false)
        end
    end, nil, function(cells)
        if placing and placing.view == view then
            OnMoved(cells)
        end
    end)
    return view, row
end

-- A new one, as near to the middle of the screen as there is room.
function Decorations.Place(row)
    local Reach = 12  -- cells
    local cell = BuildMapMgr.OnMainUICentreToCellPoint()
    if WorldMap.IsOpen() then
        HomeWorld.ShowLand(Ground.row.Id)
        cell = Ground.start  -- where the camera will be in the next frame
    end
    local record = {id = row.Id, x = cell.x, y = cell.y, turned = false}
    local view = Add(record)
    local nearest, least = cell, math.huge
    for x = cell.x - Reach, cell.x + Reach, 2 do
        for y = cell.y - Reach, cell.y + Reach, 2 do
            local distance = (x - cell.x) ^ 2 + (y - cell.y) ^ 2
            if distance < least then
                view:OnSetPos(x, y)
                if Ground.HasRoomFor(view) then
                    nearest, least = {x = x, y = y}, distance
                end
            end
        end
    end
    view:OnSetPos(nearest.x, nearest.y)
    Begin(view, row, record, true)
end

function Decorations.Turn()
    placing.turned = not placing.turned
    placing.view:OnOverturn(placing.turned, placing.row.Cells)
end

-- True when it stands now.
function Decorations.Confirm()
    if not Ground.HasRoomFor(placing.view) then
        Say("CannotStand")
        return false
    end
    local cell, price = placing.view:GetCellPoint(), Decorations.PriceOf(placing.row)
    if placing.isNew and Player.cash < price then
        Say("NotEnoughCash")
        return false
    end
    Player.Change(function()
        local record = placing.record
        if placing.isNew then
            Player.cash = Player.cash - price
            Cards.Add(placing.row, -1)
            table.insert(Player.home.decorations, record)
            record.land = Ground.row.Id
        end
        record.x, record.y, record.turned = cell.x, cell.y, placing.turned
    end)
    GameHallView.ShowMoney()
    placing.view:OnPlayAnimation("Appear", nil)
    LuaHelper.PlaySound(Sound.DecorationPutDown)
    Settle()
    return true
end

-- Back to where it was, or away.
function Decorations.Cancel()
    local view, record = placing.view, placing.record
    if placing.isNew then
        End()
        Ground.Remove(view)
        return
    end
    if placing.turned ~= record.turned then
        Decorations.Turn()
    end
    view:OnSetPos(record.x, record.y)
    Settle()
end

-- ---- Back to the player's cards

local function PutAway(record, view)
    Player.Change(function()
        for index, other in ipairs(Player.home.decorations) do
            if other == record then
                table.remove(Player.home.decorations, index)
            end
        end
        Cards.Add(Rows("GlobalDecoration")[record.id], 1)
    end)
    Ground.Remove(view)
end

function Decorations.CanStore() return not placing.isNew end

-- Takes the one that is being moved off the land. Returns its row and its last place.
function Decorations.Store()
    local row, place = placing.row, placing.view:OnGetPos()
    PutAway(placing.record, placing.view)
    End()
    return row, place
end

function Decorations.StandOn(land)
    for _, record in ipairs(Player.home.decorations) do
        if type(record) == "table" and record.land == land.Id then
            return true
        end
    end
    return false
end

-- Those of the land that has begun. Some may find their places taken, since another version has changed the land: they
-- come back, and the player is told.
function Decorations.Show()
    local homeless = {}
    for _, record in ipairs(Player.home.decorations) do
        if type(record) == "table" and record.land == Ground.row.Id and Rows("GlobalDecoration")[record.id] then
            local view = Add(record)
            if Ground.HasRoomFor(view) then
                Ground.Take(view, true)
            else
                homeless[record] = view
            end
        end
    end
    if next(homeless) then
        Player.Change(function()
            for record, view in pairs(homeless) do
                PutAway(record, view)
            end
            Story.Want(Story.DecorationsCameBack)
        end)
    end
end
