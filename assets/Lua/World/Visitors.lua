-- Visitors of the home world: a boat brings them, they walk from building to building, like what they see, leave some
-- money there and go home. The more is built, the more come.
Visitors = {}

local ArriveSeconds = 5     -- between two boats
local SailSeconds = 6
local Crowd = Ground.Config.VisitorConfig
local StopsBeforeHome = 4
local LikeSeconds = 1.2
local SitSeconds = 6

local kinds = {}            -- rows of the table, for the land that is shown
local guests = {}           -- by their numbers
local bubbles = {}          -- above the guests' heads, by the guests' numbers
local boats = {}            -- boats that are sailing, as keys
local lastNumber = 0
local timer = -1
local isResting = false

local function Pier() return table.unpack(Numbers(Ground.row.NpcPos)) end

local function HideBubble(number)
    if bubbles[number] and not LuaHelper.IsNullBySceneObject(bubbles[number]) then  -- closing the hall destroys bubbles
        LuaHelper.ReleaseInstance(bubbles[number])
    end
    bubbles[number] = nil
end

local function Remove(guest)
    HideBubble(guest.number)
    if guests[guest.number] == guest then
        guests[guest.number] = nil
        CharacterAnimationController.ReleaseInstance(guest.view.Owner)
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
    HideBubble(guest.number)
    if not LuaUIMgr.IsShowing("GameHall") or WorldMap.IsOpen() then
        return
    end
    local bubble = LuaHelper.InstantiateSync("template_ui_visitorbubble", GameHallView:Node("Tra_Bubbles"))
    bubble:Find("Tra_Zoom/Img_Bubble/Img_Icon"):Get("Picture").Sprite = LuaHelper.LoadSyncSprite("sprite_item_" .. icon)
    bubble:Get("UISceneObjectPosUpdater"):Init_VisitorBubbleType(guest.number, {bubble:Find("Tra_Zoom")})
    bubbles[guest.number] = bubble
    After(LikeSeconds, function()
        if bubbles[guest.number] == bubble then
            HideBubble(guest.number)
        end
    end)
end

-- ---- Seats, while somebody sits on them: whose they are, by their buildings and numbers

local seats = {}

local function Step(guest, to, arrived)
    guest.view:OnPlayer("Walk", 0.15, nil)
    guest.view:BoatsMove({guest.view.Owner.Position, to}, false, guest.view:OnGetDistance(to) / guest.kind.Speed, true, nil,
        For(guest, arrived))
end

-- Back to the street.
local function StandUp(guest)
    local seat = guest.seat
    Step(guest, seat.street, function()
        seats[seat.key], guest.seat = nil, nil
        GoOn(guest)
    end)
end

-- Under a parasol, for a while. False when there is no room.
local function Sit(guest, building)
    local part = Buildings.PartOf(building)
    for index, node in ipairs(part and part:GetSitNodes() or {}) do
        local key = building.Id .. "_" .. index
        if not guests[seats[key]] and guest.view:OnGetDistance(node.Position) < 3 then
            seats[key] = guest.number
            guest.seat = {key = key, street = guest.view.Owner.Position}
            Step(guest, node.Position, function()
                guest.view:OnLookAt(Vector3(node.Position.x, 0, node.Position.z - 9))
                guest.view:OnPlayer("SitDown", 0.2, function() guest.view:OnPlayer("SitIdleLoop", 0.1, nil) end)
                After(SitSeconds, For(guest, function()
                    ShowBubble(guest, "money")
                    Buildings.ReceiveFrom(building)
                    StandUp(guest)
                end))
            end)
            return true
        end
    end
    return false
end

local function Like(guest, building)
    if Sit(guest, building) then
        return
    end
    ShowBubble(guest, math.random(3) == 1 and "money" or "heart")
    guest.view:OnLookAt(BuildMapMgr.OnGetBuilding3DViewById(building.Id):OnGetFocusCellPos())
    guest.view:OnPlayer(math.random(2) == 1 and "Greet" or "Celebrate", 0.2, nil)
    After(LikeSeconds, For(guest, function()
        Buildings.ReceiveFrom(building)
        GoOn(guest)
    end))
end

-- To another building, or home after some.
GoOn = function(guest)
    if guest.seat then
        StandUp(guest)
        return
    end
    local built = Buildings.Built()
    guest.stops = guest.stops + 1
    if #built == 0 or guest.stops > StopsBeforeHome then
        GoHome(guest)
        return
    end
    local building = built[math.random(#built)]
    local x, y = table.unpack(Numbers(building.CellPoint))
    -- Before its door, or at the street to the right.
    local side, aside = math.random(2) == 1, math.random(-3, 3)
    local toX, toY = x + (side and aside or 9), y + (side and 9 or aside)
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
    local object = CharacterAnimationController.InstantiateSync(kind.Asset, Ground.root:Find("PlayerRoot"))
    object.Name = tostring(lastNumber)
    local guest = {number = lastNumber, kind = kind, view = object:Get("EntityView"), stops = 0, turn = 0}
    guests[lastNumber] = guest
    guest.view:OnSetPos(BuildMapMgr.OnCellePointTo3D(x, y), true)
    guest.view:RefreshEntityID()
    guest.view:OnSpeed(kind.Speed)
    guest.view:OnHide(false, nil, 0.4)
    GoOn(guest)
end

-- As many as developers want to see.
function Visitors.ArriveForTest(count)
    for _ = 1, count do
        Visitors.Arrive(Pier())
    end
end

local function Count()
    local count = 0
    for _ in pairs(guests) do
        count = count + 1
    end
    return count
end

local function SendBoat()
    local most = math.min(Ground.row.VistorMax, Crowd.VisitorMax, Crowd.VisitorMin + 2 * #Buildings.Built())
    most = math.ceil(most * LuaHelper.GetVisitorAdapter())  -- weaker phones show fewer visitors
    LuaHelper.SetCurVisitorMax(most)
    if not Ground.root.Active or WorldMap.IsOpen() or Count() >= most then
        return
    end
    local x, y = Pier()
    local pier = BuildMapMgr.OnCellePointTo3D(x, y)
    -- The pier leads away from the land: to the lower left or the lower right.
    local side = pier.x < 0 and -1 or 1
    local function at(aside, below) return Vector3(pier.x + side * aside, 0, pier.z - below) end
    local boat = LuaHelper.InstantiateSync("template_visitor_boat", Ground.root:Find("BoatRouteRoot"))
    local view = boat:Get("EntityView")
    boats[boat] = true
    view:BoatsMove({at(7, 9), at(3, 4), at(0.9, 0.7)}, true, SailSeconds, false, BoatsConfig.OnGetRouteCurveByInt(1, true), function()
        for _ = 1, math.min(math.random(Crowd.VisitorExchange), most - Count()) do
            Visitors.Arrive(x, y)
        end
        view:BoatsMove({at(0.9, 0.7), at(4, 2), at(11, 4)}, true, SailSeconds, false, BoatsConfig.OnGetRouteCurveByInt(1, false),
            function()
                boats[boat] = nil
                LuaHelper.ReleaseInstance(boat)
            end)
    end)
end

-- Tapped.
function Visitors.Greet(number)
    local guest = guests[number]
    if guest then
        guest.view:OnSetStopPathfinding(true)
        guest.view:OnPlayer("Greet", 0.15, nil)
        guest.view:OnEmployeeEffect(true, 0.9)
        After(1.6, For(guest, function() GoOn(guest) end))
    end
end

-- Who is near is glad about something there.
function Visitors.Celebrate(place, reach)
    for _, guest in pairs(guests) do
        if guest.view:OnGetDistance(place) < reach then
            guest.view:OnSetStopPathfinding(true)
            guest.view:OnLookAt(place)
            guest.view:OnPlayer("Celebrate", 0.15, nil)
            After(Ground.Config.BuildAnimationConfig.VisitorCelebrateTime, For(guest, function() GoOn(guest) end))
        end
    end
end

-- Bubbles belong to the hall's window: they have to be hidden when the land with its visitors is.
function Visitors.HideBubbles()
    for number in pairs(bubbles) do
        HideBubble(number)
    end
end

-- Starts the traffic of visitors on a land; the visitors and boats of the last land are removed.
function Visitors.Begin()
    Visitors.HideBubbles()
    for _, guest in pairs(guests) do
        CharacterAnimationController.ReleaseInstance(guest.view.Owner)
    end
    for boat in pairs(boats) do
        LuaHelper.ReleaseInstance(boat)
    end
    kinds, guests, seats, boats = {}, {}, {}, {}
    for place, id in ipairs(Numbers(Ground.row.VisitorList)) do
        kinds[place] = Rows("Vistor")[id]
    end
    LuaHelper.DeleteTimer(timer)
    timer = LuaHelper.AddTimer(ArriveSeconds, TimeUnit.Second, SendBoat, 0)
end

-- Visitors stand still while a level is played, and may miss what they were waiting for. Resume() therefore sends all
-- of them to another building; the interrupted stop does not count.
function Visitors.Rest() isResting = true end

function Visitors.Resume()
    if isResting then
        isResting = false
        for _, guest in pairs(guests) do
            guest.stops = guest.stops - 1
            GoOn(guest)
        end
    end
end
