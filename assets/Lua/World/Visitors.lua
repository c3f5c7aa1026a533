-- Visitors of the home world: a boat brings them, they walk from building to building, like what they see, leave some
-- money there and go home. The more is built, the more come.
Visitors = {}

local ArriveSeconds = 5     -- between two boats
local SailSeconds = 6
local FirstVisitors = 3     -- whatever is built
local StopsBeforeHome = 4
local LikeSeconds = 1.2

local root, land            -- the scene and the row of its land
local kinds = {}            -- rows of the table, by their order
local guests = {}           -- by their numbers
local lastNumber = 0
local timer = -1

local function Pier()
    local x, y = land.NpcPos:match("(%d+),(%d+)")
    return math.tointeger(x), math.tointeger(y)
end

local function Remove(guest)
    if guests[guest.number] == guest then
        guests[guest.number] = nil
        LuaHelper.ReleaseInstance(guest.view.Owner)
    end
end

-- Whatever was begun for a guest counts only while it is still there and has not been sent elsewhere.
local function For(guest, act)
    guest.turn = guest.turn + 1
    local turn = guest.turn
    return function(...)
        if guests[guest.number] == guest and guest.turn == turn and guest.view.Owner then
            act(...)
        end
    end
end

local GoOn

local function GoHome(guest)
    local x, y = Pier()
    local leave = For(guest, function()
        guest.view:OnHide(true, function() Remove(guest) end, 0.5)
    end)
    guest.view:OnPathfinding(x, y, function(isFound)
        if isFound then
            guest.view:OnPlayer("Walk", 0.2, nil)
        else
            leave()
        end
    end, leave)
end

-- Above its head, for as long as it likes something.
local function ShowBubble(guest, icon)
    if not LuaUIMgr.IsShowing("GameHall") then
        return
    end
    local bubble = LuaHelper.InstantiateSync("template_ui_visitorbubble", GameHallView:Node("Tra_Bubbles"))
    bubble:Find("Tra_Zoom/Img_Bubble/Img_Icon"):Get("Picture").Sprite = LuaHelper.LoadSyncSprite("sprite_item_" .. icon)
    bubble:Get("UISceneObjectPosUpdater"):Init_VisitorBubbleType(guest.number, {bubble:Find("Tra_Zoom")})
    LuaHelper.AddTimer(LikeSeconds, TimeUnit.Second, function() LuaHelper.ReleaseInstance(bubble) end, 1)
end

local function Like(guest, building)
    ShowBubble(guest, math.random(3) == 1 and "money" or "heart")
    guest.view:OnLookAt(BuildMapMgr.OnGetBuilding3DViewById(building.Id):OnGetFocusCellPos())
    guest.view:OnPlayer(math.random(2) == 1 and "Greet" or "Celebrate", 0.2, nil)
    LuaHelper.AddTimer(LikeSeconds, TimeUnit.Second, For(guest, function()
        HomeWorld.ReceiveFrom(building)
        GoOn(guest)
    end), 1)
end

-- To another building, or home after some.
GoOn = function(guest)
    local built = HomeWorld.Built()
    guest.stops = guest.stops + 1
    if #built == 0 or guest.stops > StopsBeforeHome then
        GoHome(guest)
        return
    end
    local building = built[math.random(#built)]
    local x, y = building.CellPoint:match("(%d+),(%d+)")
    -- Before its door, or at the street to the right.
    local side, aside = math.random(2) == 1, math.random(-3, 3)
    local toX, toY = math.tointeger(x) + (side and aside or 9), math.tointeger(y) + (side and 9 or aside)
    local arrived = For(guest, function() Like(guest, building) end)
    guest.view:OnPathfinding(toX, toY, function(isFound)
        if isFound then
            guest.view:OnPlayer("Walk", 0.2, nil)
        else
            GoHome(guest)
        end
    end, arrived)
end

-- One more, on a cell.
function Visitors.Arrive(x, y)
    local kind = kinds[math.random(#kinds)]
    lastNumber = lastNumber + 1
    local object = CharacterAnimationController.InstantiateSync(kind.Asset, root:Find("PlayerRoot"))
    object.Name = tostring(lastNumber)
    local guest = {number = lastNumber, view = object:Get("EntityView"), stops = 0, turn = 0}
    guests[lastNumber] = guest
    guest.view:OnSetPos(BuildMapMgr.OnCellePointTo3D(x, y), true)
    guest.view:RefreshEntityID()
    guest.view:OnSpeed(kind.Speed)
    guest.view:OnHide(false, nil, 0.4)
    GoOn(guest)
end

local function Count()
    local count = 0
    for _ in pairs(guests) do
        count = count + 1
    end
    return count
end

local function SendBoat()
    local most = math.min(land.VistorMax, FirstVisitors + 2 * #HomeWorld.Built())
    if not root.Active or Count() >= most then
        return
    end
    local x, y = Pier()
    local pier = BuildMapMgr.OnCellePointTo3D(x, y)
    -- The pier leads away from the land: to the lower left or the lower right.
    local side = pier.x < 0 and -1 or 1
    local function at(aside, below) return Vector3(pier.x + side * aside, 0, pier.z - below) end
    local boat = LuaHelper.InstantiateSync("template_visitor_boat", root:Find("PlayerRoot"))
    local view = boat:Get("EntityView")
    view:BoatsMove({at(7, 9), at(3, 4), at(0.9, 0.7)}, true, SailSeconds, false, BoatsConfig.OnGetRouteCurveByInt(1, true), function()
        for _ = 1, math.min(math.random(3), most - Count()) do
            Visitors.Arrive(x, y)
        end
        view:BoatsMove({at(0.9, 0.7), at(4, 2), at(11, 4)}, true, SailSeconds, false, BoatsConfig.OnGetRouteCurveByInt(1, false),
            function() LuaHelper.ReleaseInstance(boat) end)
    end)
end

-- Tapped.
function Visitors.Greet(number)
    local guest = guests[number]
    if guest then
        guest.view:OnSetStopPathfinding(true)
        guest.view:OnPlayer("Greet", 0.15, nil)
        LuaHelper.AddTimer(1.6, TimeUnit.Second, For(guest, function() GoOn(guest) end), 1)
    end
end

-- For the land that is shown now; the visitors of the last one have left.
function Visitors.Begin(scene, row, rows)
    root, land, kinds = scene, row, {}
    for _, guest in pairs(guests) do
        LuaHelper.ReleaseInstance(guest.view.Owner)
    end
    guests = {}
    for id in row.VisitorList:gmatch("%d+") do
        kinds[#kinds + 1] = rows[math.tointeger(id)]
    end
    LuaHelper.DeleteTimer(timer)
    timer = LuaHelper.AddTimer(ArriveSeconds, TimeUnit.Second, SendBoat, 0)
end

-- After a level, in which everybody stood still.
function Visitors.Resume()
    for _, guest in pairs(guests) do
        GoOn(guest)
    end
end
