-- Events of the home world that levels take part in, as the table "ActivityNew" has them. They run in rounds of some
-- days. One collects cells of a kind and pays at each goal; in the other the player competes with four rivals, and the
-- best are paid when the round is over.
require "Player"
require "MiniGames"
require "GameHallView"

Activities = {
    gained = {},  -- by the last won level: texts
}

local Collecting, Race = 1, 2
local Hour, Day = 60 * 60, 24 * 60 * 60
local MovePoints = 5  -- of a race, for each move that is left

Player.Begin {activities = {}}  -- by "a" and the event's number: {round, points, seed}

local function Load(table)
    return LuaHelper.LoadSettingsAssetConfig("GameData/Scheme/Json/" .. table .. ".json")[table .. "List"]
end
local events = Load("ActivityNew")
local names = Load("RndNickName")

local function Numbers(text)
    local numbers = {}
    for number in text:gmatch("%d+") do
        numbers[#numbers + 1] = tonumber(number)
    end
    return numbers
end

local function Begin(event)
    local year, month, day = table.unpack(Numbers(event.Date))
    return os.time {year = year, month = month, day = day, hour = 0}
end

local function Length(event) return tonumber(event.MiniCycleDuration) * Day end
local function Round(event) return (os.time() - Begin(event)) // Length(event) end
local function Runs(event)
    return event.IsOpen and Round(event) >= 0 and Player.level >= tonumber(event.OpenCondition)
end

-- How the player stands in this round.
local function State(event)
    local state = Player.activities["a" .. event.Id]
    if state and state.round == Round(event) then
        return state
    end
    return {round = Round(event), points = 0, seed = os.time() % 100000}
end

local function Keep(event, state) Player.activities["a" .. event.Id] = state end

-- ---- What windows show

-- The points, and the goals that pay.
function Activities.Progress(event) return State(event).points, Numbers(event.StagePoints) end

-- What the goals pay, or the places of a race.
function Activities.Prizes(event)
    local prizes = {}
    for index, reward in ipairs(Numbers(event.Type == Race and event.RankingReward or event.StageReward)) do
        prizes[index] = MiniGames.Prize(reward)
    end
    return prizes
end

function Activities.HoursLeft(event)
    return math.ceil((Begin(event) + (Round(event) + 1) * Length(event) - os.time()) / Hour)
end

-- What rivals have follows from the seed and from how much of the round has passed. The best is first.
local function Standings(state, share)
    local list = {{name = Term("You"), score = state.points, isPlayer = true}}
    for rival = 1, 4 do
        local draw = (state.seed * 7919 + rival * 104729) % 99991
        list[#list + 1] = {
            name = names[(draw + rival) % #names + 1].NickName, score = math.floor((120 + draw % 700) * share)
        }
    end
    table.sort(list, function(a, b)
        if a.score ~= b.score then
            return a.score > b.score
        end
        return a.isPlayer and not b.isPlayer or a.isPlayer == b.isPlayer and a.name < b.name
    end)
    return list
end

-- Empty where nobody competes.
function Activities.Standings(event)
    if event.Type ~= Race then
        return {}
    end
    return Standings(State(event), (os.time() - Begin(event)) % Length(event) / Length(event))
end

-- ---- In a level

-- Also in one that goes on after a stop: then everything is counted once more.
local function Join()
    if LuaHelper.CheckIsLevelReshow() then
        return
    end
    for _, event in ipairs(events) do
        if Runs(event) and event.Type == Collecting then
            LuaHelper.PublishImmediately(GlobalEvent.Global_AddEliminateActivityCollector, tonumber(event.ExtraArgs), true)
        elseif Runs(event) then
            LuaHelper.PublishImmediately(GlobalEvent.Global_FivePersonCompetitionGetNote)
            if not Player.activities["a" .. event.Id] or Player.activities["a" .. event.Id].round ~= Round(event) then
                Player.Change(function() Keep(event, State(event)) end)
                LuaHelper.PublishImmediately(GlobalEvent.Global_Add50PVPLevelTip)
            end
        end
    end
end

-- Pays what a won level has brought, with so many moves left. Part of a Player.Change, together with the win.
function Activities.Win(steps)
    Activities.gained = {}
    local cells = LuaHelper.GetEliminateCellData()
    for _, event in ipairs(events) do
        if Runs(event) then
            local state = State(event)
            local before = state.points
            local more = event.Type == Collecting and (cells[tonumber(event.ExtraArgs)] or 0) or
                         LuaHelper.GetFivePersonCompetitionData() + MovePoints * steps
            state.points = before + more
            Keep(event, state)
            local rewards = Numbers(event.StageReward)
            for index, goal in ipairs(Numbers(event.StagePoints)) do
                if before < goal and state.points >= goal then
                    MiniGames.Pay(rewards[index])
                end
            end
            if more > 0 then
                Activities.gained[#Activities.gained + 1] = Term(event.ActivityName) .. " +" .. more
            end
        end
    end
end

-- ---- In the hall

-- Pays the races that are over.
function Activities.Settle()
    for _, event in ipairs(events) do
        local state = Player.activities["a" .. event.Id]
        if event.Type == Race and state and state.round < Round(event) then
            local paid
            Player.Change(function()
                Player.activities["a" .. event.Id] = nil
                for rank, rival in ipairs(Standings(state, 1)) do
                    local reward = rival.isPlayer and state.points > 0 and Numbers(event.RankingReward)[rank]
                    paid = reward and MiniGames.Pay(reward) or paid
                end
            end)
            if paid then
                MiniGames.Tell(paid)
            end
        end
    end
end

function Activities.Init()
    LuaHelper.Subscribe(GlobalEvent.Global_OnLevelInitCompleted, Join)
end

for _, event in ipairs(events) do
    GameHallView.AddButton {
        name = event.ActivityName, icon = event.ActivityName:lower(), term = event.ActivityName .. "Short",
        color = "orange",
        isShown = function() return Runs(event) end, click = function() UIMgr.Open("Activity", event) end,
    }
end
