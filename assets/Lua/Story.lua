-- What the island's people tell the player, each chapter once, in the hall. A chapter has
--   id, under which the guide remembers it, isDue, a function, and land, where it is told, if it is not everywhere;
--   lesson, the id of the tutorial that follows it (see GuideConfig1.json), if any, and prepare, which tells whether
--   that can begin now;
--   button, which the hall points at afterwards, if any;
--   lines: who speaks, with which face, and the term of the text.
-- The speakers and their places are below.
Story = {
    DecorationsCameBack = 2031,
    Roles = {Mara = {template = "template_role_mara", place = 1}, Pip = {template = "template_role_pip", place = 2}}
}

local Cove, Starlight = 100, 101  -- lands

-- Chapters that are told whenever something has happened, not once.
local Wanted = 2  -- what the guide remembers of one until then
function Story.Want(id) LuaHelper.SaveDataStr(id, Wanted) end
local function IsWanted(id) return function() return LuaHelper.GetDataInt(id, 0) == Wanted end end

local function IsDone(id) return LuaHelper.GetDataInt(id, 0) == 1 end
local function HasBuilt() return next(Player.home.buildings) ~= nil end
local function HasBuilding(id, stage) return function() return (Player.home.buildings[id] or 0) >= (stage or 1) end end

-- To the last stage, everything there.
local function IsFinished(land)
    return #Buildings.On(Rows("Land")[land], function(building) return Buildings.PriceOf(building) ~= nil end) == 0
end

local FirstBuilding = 1011  -- the tutorial of the first building
local FadeTime = 0.35       -- seconds in which a dialogue fades out before its tutorial

-- The cheapest place that the player can afford, in the middle of the screen.
local function ShowPlace()
    local chosen
    for _, building in ipairs(Buildings.On(Ground.row, Buildings.IsOffered)) do
        chosen = chosen and Buildings.PriceOf(chosen) <= Buildings.PriceOf(building) and chosen or building
    end
    if chosen then
        Buildings.LookAt(chosen)
    end
    return chosen ~= nil
end

local Chapters = {
    {
        id = 2001, lesson = 1010,
        -- Its lesson leads into level 1. Who begins that level by himself hears the chapter afterwards, without it.
        isDue = function() return Player.level == 1 or not (HasBuilt() or IsDone(2001)) end,
        lines = {
            {"Pip", "glad", "Story1Land"}, {"Mara", "sad", "Story1Island"}, {"Pip", "talk", "Story1Storm"},
            {"Mara", "glad", "Story1Plan"}
        }
    },
    {
        id = 2002, land = Cove, isDue = function() return Player.level > 1 and not HasBuilt() end, lesson = FirstBuilding, prepare = ShowPlace,
        lines = {{"Mara", "glad", "Story2Money"}, {"Pip", "talk", "Story2Build"}}
    },
    {
        id = 2003, land = Cove, isDue = HasBuilt, lines = {{"Pip", "glad", "Story3Guests"}, {"Mara", "talk", "Story3Go"}}
    },
    {
        id = 2030, land = Cove, isDue = function() return not next(Player.home.areas) and Areas.IsOffered() end, lesson = 1012,
        prepare = Areas.LookAtSign, lines = {{"Pip", "talk", "StoryClouds"}}
    },
    {
        id = 2004, land = Cove, isDue = HasBuilding(4),  -- the flower shop, the first thing behind the clouds
        lines = {
            {"Mara", "talk", "Story4Box"}, {"Pip", "talk", "Story4Open"}, {"Mara", "glad", "Story4Letter"}
        }
    },
    {
        id = 2005, land = Cove, isDue = HasBuilding(6),  -- the library
        lines = {{"Pip", "glad", "Story5Chart"}, {"Mara", "talk", "Story5Second"}}
    },
    {
        id = 2006, land = Cove, isDue = HasBuilding(9),  -- the lighthouse
        lines = {{"Mara", "glad", "Story6Light"}, {"Pip", "sad", "Story6Signal"}, {"Mara", "talk", "Story6Boat"}}
    },
    {
        id = 2007, land = Starlight, isDue = function() return true end,
        lines = {{"Pip", "talk", "Story7Shore"}, {"Mara", "glad", "Story7Work"}}
    },
    {
        id = 2008, land = Starlight, isDue = HasBuilding(12),  -- the observatory
        lines = {{"Mara", "talk", "Story8Stars"}, {"Pip", "glad", "Story8Her"}, {"Mara", "glad", "Story8Home"}}
    },
    {
        id = 2040, land = Starlight, isDue = HasBuilding(11, 2),  -- the music hall
        lines = {{"Mara", "talk", "StoryMusicTune"}, {"Pip", "glad", "StoryMusicPip"}}
    },
    {
        id = 2041, land = Cove,  -- the hotel is finished, and her observatory has been found
        isDue = function() return HasBuilding(8, 3)() and HasBuilding(12)() end,
        lines = {{"Pip", "talk", "StoryHotelGuest"}, {"Mara", "glad", "StoryHotelHome"}}
    },
    {
        id = 2042, land = Starlight, isDue = HasBuilding(12, 2),
        lines = {{"Mara", "glad", "StoryStarFound"}, {"Pip", "talk", "StoryStarName"}, {"Mara", "glad", "StoryStarPip"}}
    },
    {
        id = 2043, land = Starlight, isDue = HasBuilding(10, 3),  -- the aquarium
        lines = {{"Pip", "talk", "StoryFishRounds"}, {"Mara", "glad", "StoryFishSign"}}
    },
    {
        id = 2044, land = Starlight, isDue = HasBuilding(11, 3),
        lines = {
            {"Mara", "glad", "StoryConcertFull"}, {"Pip", "sad", "StoryConcertPip"}, {"Mara", "talk", "StoryConcertSong"}
        }
    },
    {
        id = 2009, land = Cove, isDue = function() return IsFinished(Cove) end,
        lines = {{"Pip", "glad", "Story9Cove"}, {"Mara", "glad", "Story9Photo"}}
    },
    {
        id = 2010, land = Starlight, isDue = function() return IsFinished(Starlight) end,
        lines = {{"Mara", "glad", "Story10Lights"}, {"Pip", "talk", "Story10Stars"}}
    },
    {
        id = 2011, isDue = function() return IsFinished(Cove) and IsFinished(Starlight) end,
        lines = {{"Pip", "glad", "Story11All"}, {"Mara", "talk", "Story11Now"}, {"Pip", "talk", "Story11Garden"}}
    },
    {
        id = 2012, isDue = function() return LevelMgr.round >= 0 end,  -- after the last level
        lines = {{"Pip", "glad", "Story12Last"}, {"Mara", "talk", "Story12Again"}, {"Pip", "talk", "Story12Bet"}}
    },
    {
        id = Story.DecorationsCameBack, isDue = IsWanted(Story.DecorationsCameBack), button = "Decorate",
        lines = {{"Mara", "talk", "StoryCameBack"}}
    }
}

-- Each event and game is announced when it opens. What players have heard is kept by its number: a new one takes the next.
for _, opening in ipairs {
    {2013, "Strawberries"}, {2014, "PinBall"}, {2015, "Race"}, {2016, "CoinPusher"}, {2017, "Cleanup"}, {2018, "Starfish"}
} do
    local id, name = table.unpack(opening)
    Chapters[#Chapters + 1] = {
        id = id, button = name, lines = {{id % 2 == 0 and "Mara" or "Pip", "glad", name .. "Opens"}},
        isDue = function() return Activities.IsNew(name) or MiniGames.IsNew(name) end
    }
end

-- The player looks at the land, and nothing goes on there: he can be told something.
local function IsFree()
    return Ground.IsSeen() and not Ground.HasShow() and LuaUIMgr.IsOnTop("GameHall") and
        not GameHallView.IsGoldComing() and not LuaHelper.CheckIsRunningGuideTask()
end

-- The tutorial waits for the "activity" of its own id. One that was interrupted begins again whenever the hall opens.
local function Teach(chapter)
    After(FadeTime, function()
        if not IsFree() then
            Story.GoOn()
        elseif not chapter.prepare or chapter.prepare() then
            Story.isTeaching = chapter.lesson
            LuaHelper.Publish(GlobalEvent.Global_CreateActivityItem, chapter.lesson)
        end
    end)
end

-- It comes again when something has opened above it, and something else may be due after it.
LuaHelper.Subscribe(GlobalEvent.Global_GuideBegin, function() Story.GoOn() end)
LuaHelper.Subscribe(GlobalEvent.Global_GuideFinish, function() Story.GoOn() end)

-- The land can be moved through the hole of the tutorial, and comes back then.
LuaHelper.Subscribe(GlobalEvent.Global_BuildCameraDragUp, function()
    if Story.isTeaching == FirstBuilding and LuaHelper.CheckIsRunningGuideTask() then
        ShowPlace()
    end
end)

-- The first that has something to tell or to teach here.
local function Next()
    for _, chapter in ipairs(Chapters) do
        local isHere = not chapter.land or chapter.land == Ground.row.Id
        local isNew = not IsDone(chapter.id) or chapter.lesson and not IsDone(chapter.lesson)
        if isHere and isNew and chapter.isDue() then
            return chapter
        end
    end
end

local isWaiting = false
local gifts = {}  -- decorations that buildings have brought, until the player has seen them

-- Called when something may have happened that is worth a word: in the hall, one thing is told after the other.
function Story.GoOn()
    local chapter = Next()
    if isWaiting or not LuaUIMgr.IsShowing("GameHall") or not (chapter or gifts[1] or Activities.HasResult()) then
        return
    end
    if not IsFree() then
        isWaiting = true
        After(0.5, function()
            isWaiting = false
            Story.GoOn()
        end)
    elseif gifts[1] then
        UIMgr.Open("BuildReward", table.remove(gifts, 1))
        Story.GoOn()  -- when that window closes
    elseif Activities.HasResult() then
        Activities.ShowResult()
        Story.GoOn()  -- when that window closes
    elseif IsDone(chapter.id) then
        Teach(chapter)
    else
        UIMgr.Open("Dialogue", chapter, function()
            LuaHelper.SaveDataStr(chapter.id, 1)
            GameHallView.pointed = chapter.button
        end)
    end
end

-- What a building has brought, if anything; then the story may go on.
function Story.ShowGift(decoration)
    gifts[#gifts + 1] = decoration
    Story.GoOn()
end
