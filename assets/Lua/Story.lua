-- What the island's people tell the player, each chapter once, in the hall. A chapter has
--   id, under which the guide remembers it, and isDue, a function;
--   lesson, the id of the tutorial that follows it (see GuideConfig1.json), if any, and prepare, which tells whether
--   that can begin now;
--   lines: who speaks, with which face, and the term of the text.
-- The speakers and their places are below.
Story = {
    Roles = {Mara = {template = "template_role_mara", place = 1}, Pip = {template = "template_role_pip", place = 2}}
}

local function HasBuilt() return next(Player.home.buildings) ~= nil end
local function HasBuilding(id) return function() return Player.home.buildings[id] ~= nil end end

local FirstBuilding = 1011  -- the tutorial of the first building
local FadeTime = 0.35       -- seconds in which a dialogue fades out before its tutorial

-- The cheapest place that the player can afford, in the middle of the screen.
local function ShowPlace()
    local chosen
    for _, building in ipairs(HomeWorld.Offers()) do
        chosen = chosen and HomeWorld.PriceOf(chosen) <= HomeWorld.PriceOf(building) and chosen or building
    end
    if chosen then
        HomeWorld.LookAt(chosen)
    end
    return chosen ~= nil
end

local Chapters = {
    {
        id = 2001, isDue = function() return Player.level == 1 end, lesson = 1010,
        lines = {
            {"Pip", "glad", "Story1Land"}, {"Mara", "sad", "Story1Island"}, {"Pip", "talk", "Story1Storm"},
            {"Mara", "glad", "Story1Plan"}
        }
    },
    {
        id = 2002, isDue = function() return Player.level > 1 and not HasBuilt() end, lesson = FirstBuilding, prepare = ShowPlace,
        lines = {{"Mara", "glad", "Story2Money"}, {"Pip", "talk", "Story2Build"}}
    },
    {
        id = 2003, isDue = HasBuilt, lines = {{"Pip", "glad", "Story3Guests"}, {"Mara", "talk", "Story3Go"}}
    },
    {
        id = 2004, isDue = HasBuilding(4),  -- the flower shop, the first thing behind the clouds
        lines = {
            {"Mara", "talk", "Story4Box"}, {"Pip", "talk", "Story4Open"}, {"Mara", "glad", "Story4Letter"}
        }
    },
    {
        id = 2005, isDue = HasBuilding(6),  -- the library
        lines = {{"Pip", "glad", "Story5Chart"}, {"Mara", "talk", "Story5Second"}}
    },
    {
        id = 2006, isDue = HasBuilding(9),  -- the lighthouse
        lines = {{"Mara", "glad", "Story6Light"}, {"Pip", "sad", "Story6Signal"}, {"Mara", "talk", "Story6Boat"}}
    },
    {
        id = 2007, isDue = function() return Player.home.land == 101 end,
        lines = {{"Pip", "talk", "Story7Shore"}, {"Mara", "glad", "Story7Work"}}
    },
    {
        id = 2008, isDue = HasBuilding(12),  -- the observatory
        lines = {{"Mara", "talk", "Story8Stars"}, {"Pip", "glad", "Story8Her"}, {"Mara", "glad", "Story8Home"}}
    }
}

local function IsDone(id) return LuaHelper.GetDataInt(id, 0) == 1 end

-- The tutorial waits for the "activity" of its own id.
local function Teach(chapter)
    if not chapter.lesson or IsDone(chapter.lesson) then
        return
    end
    After(FadeTime, function()
        local isFree = LuaUIMgr.IsShowing("GameHall") and LuaHelper.GetCurrentPopupCount() == 0
        if isFree and (not chapter.prepare or chapter.prepare()) then
            Story.isTeaching = chapter.lesson
            LuaHelper.Publish(GlobalEvent.Global_CreateActivityItem, chapter.lesson)
        end
    end)
end

-- The land can be moved through the hole of the tutorial, and comes back then.
LuaHelper.Subscribe(GlobalEvent.Global_BuildCameraDragUp, function()
    if Story.isTeaching == FirstBuilding and not IsDone(FirstBuilding) then
        ShowPlace()
    end
end)

-- Whenever the hall opens, once what a level has brought has arrived. A tutorial that was interrupted begins again.
function Story.GoOn()
    if GameHallView.IsGoldComing() then
        After(0.5, Story.GoOn)
        return
    end
    if not LuaUIMgr.IsShowing("GameHall") or LuaHelper.GetCurrentPopupCount() > 0 then
        return
    end
    for _, chapter in ipairs(Chapters) do
        if chapter.isDue() then
            if not IsDone(chapter.id) then
                UIMgr.Open("Dialogue", chapter, function() LuaHelper.SaveDataStr(chapter.id, 1) end)
                return
            end
            Teach(chapter)
        end
    end
end
