-- Events of the home world that levels take part in, as the table "ActivityNew" has them. They run in rounds of some
-- days. Those with a RankingReward are races: the player competes with four rivals, and the best are paid when the round
-- is over. In all others he collects cells of a kind, and each goal pays.
require "Player"
require "MiniGames"
require "GameHallView"

Activities = {
    gained = {},  -- by the last won level: texts
}

local Hour, Day = 60 * 60, 24 * 60 * 60
local MovePoints = 5  -- of a race, for each move that is left
local LevelsWhileNew = 10
local LeastOfRivals, MoreOfRivals = 700, 3400  -- points at the end of a race

-- The last rounds that were played, by a letter and the event's type, the latest at "a": {round, points, seed, isJoined}. Of a
-- race that is over also the best place that was paid, and the result until that was shown. The device's clock may be wrong
-- for a while: who comes back to a round finds it as he has left it. A level counts for the rounds in which it began,
-- whatever the clock says later; those are kept by the events' types.
Player.Begin {activities = {}, rounds = {}}
local Letters = {"a", "b", "c", "d", "e", "f", "g", "h"}

local function Kept(event)
    local states = {}
    for _, letter in ipairs(Letters) do
        states[#states + 1] = Player.activities[letter .. event.Type]
    end
    return states
end

-- As the latest one; those before it move on by a letter.
local function Keep(event, state)
    local moved = state
    for _, letter in ipairs(Letters) do
        local key = letter .. event.Type
        Player.activities[key], moved = moved, Player.activities[key]
        if moved == state or not moved then
            return
        end
    end
end

local function IsRace(event) return #Numbers(event.RankingReward) > 0 end

local function Begin(event)
    local year, month, day = event.Date:match("(%d+)-(%d+)-(%d+)")
    return os.time {year = year, month = month, day = day, hour = 0}
end

local function Length(event) return tonumber(event.MiniCycleDuration) * Day end
local function Rounds(event) return (os.time() - Begin(event)) / Length(event) end  -- that have passed
local function Round(event) return math.floor(Rounds(event)) end
local function Runs(event)
    local isKnown = Player.level >= tonumber(event.OpenCondition) or #Kept(event) > 0
    return event.IsOpen and isKnown and Round(event) >= 0
end

-- Whatever the table says, levels are won and the hall opens: a row that cannot be played is told of once, and left out.
local events
local function Events()
    if events then
        return events
    end
    events = {}
    local types = {}
    for _, event in ipairs(Rows("ActivityNew")) do
        local isRight, problem = pcall(function()
            assert(event.ActivityName ~= "", "It has no name")
            assert(not types[event.Type], "Another event has its type")
            assert(Length(event) > 0 and math.type(Round(event)) == "integer", "Its rounds take no time")
            assert(tonumber(event.OpenCondition), "No level opens it")
            assert(IsRace(event) or tonumber(event.ExtraArgs), "It collects nothing")
        end)
        if isRight then
            types[event.Type] = true
            events[#events + 1] = event
        else
            TqReporter.Report("There is something wrong with the event " .. event.ActivityName, problem)
        end
    end
    return events
end

-- Each season of an event may have a row: the one that runs, if any.
local function Running(name)
    for _, event in ipairs(Events()) do
        if event.ActivityName == name and Runs(event) then
            return event
        end
    end
end

-- There, and the player may not have heard of it: who does not wait for that is told after one of the next levels.
function Activities.IsNew(name)
    local event = Running(name)
    return event and (#Kept(event) == 0 or Player.level < tonumber(event.OpenCondition) + LevelsWhileNew)
end

-- How the player stands in a round, or in the present one.
local function State(event, round)
    round = round or Round(event)
    for _, state in ipairs(Kept(event)) do
        if state.round == round then
            return state
        end
    end
    return {round = round, points = 0, seed = round * 7919 % 100000}
end

-- ---- What windows show

-- The points, and the goals that pay.
function Activities.Progress(event) return State(event).points, Numbers(event.StagePoints) end

-- What the goals pay, or the places of a race.
function Activities.Prizes(event)
    local prizes = {}
    for index, reward in ipairs(Numbers(IsRace(event) and event.RankingReward or event.StageReward)) do
        prizes[index] = MiniGames.Prize(reward)
    end
    return prizes
end

function Activities.HoursLeft(event)
    return math.ceil((State(event).round + 1 - Rounds(event)) * Length(event) / Hour)
end

-- What rivals have follows from the seed and from how much of the round has passed. The best is first.
local function Standings(state, share)
    local list, names = {{name = Term("You"), score = state.points, isPlayer = true}}, Rows("RndNickName")
    for rival = 1, 4 do
        local draw = (state.seed * 7919 + rival * 104729) % 99991
        list[#list + 1] = {
            name = names[(draw + rival) % #names + 1].NickName,
            score = math.floor((LeastOfRivals + draw % MoreOfRivals) * share)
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

-- Empty where nobody competes; those at the end of a round if its result is given.
function Activities.Standings(event, result)
    if not IsRace(event) then
        return {}
    elseif result then
        return Standings(result, 1)
    end
    local state = State(event)
    return Standings(state, math.max(0, Rounds(event) - state.round))
end

-- What an event changes of the player's. Should its prizes be wrong, it gives nothing, and all else goes on.
local function Change(event, change)
    local isDone, problem = xpcall(Player.Change, debug.traceback, change)
    if not isDone then
        TqReporter.Report("There is something wrong with the event " .. event.ActivityName, problem)
    end
end

-- ---- In a level

-- Also in one that goes on after a stop: then everything is counted once more, for the same rounds where they are known.
local function Join()
    if LuaHelper.CheckIsLevelReshow() then
        return
    end
    local isNew = not LuaHelper.CheckIsLevelRecover()
    if isNew then
        Activities.Settle()
    end
    Player.Change(function()
        Player.rounds = isNew and {} or Player.rounds
        for _, event in ipairs(Events()) do
            local round = Player.rounds[event.Type] or Runs(event) and Round(event) or nil
            Player.rounds[event.Type] = round
            if round and not IsRace(event) then
                LuaHelper.PublishImmediately(GlobalEvent.Global_AddEliminateActivityCollector, tonumber(event.ExtraArgs), true)
            elseif round then
                LuaHelper.PublishImmediately(GlobalEvent.Global_FivePersonCompetitionGetNote)
                local state = State(event, round)
                if not state.isJoined then
                    state.isJoined = true
                    Keep(event, state)
                    LuaHelper.PublishImmediately(GlobalEvent.Global_Add50PVPLevelTip)
                end
            end
        end
    end)
end

-- Counts for an event, and pays the goals that are reached with it. Returns a line for each prize.
local function Gain(event, more)
    local state, reached = State(event, Player.rounds[event.Type]), {}
    local before, rewards = state.points, Numbers(event.StageReward)
    state.points = before + more
    Keep(event, state)
    for index, goal in ipairs(Numbers(event.StagePoints)) do
        if before < goal and state.points >= goal then
            local prize = MiniGames.Name(MiniGames.Pay(rewards[index]))
            reached[#reached + 1] = prize ~= "" and Term("GoalReached", goal, prize) or nil
        end
    end
    return reached
end

-- Pays what a won level has brought, with so many moves left. The lines in Activities.gained tell of it: of all events, or
-- only of those that have paid a prize, as there is no room for both.
function Activities.Win(steps)
    Activities.gained = {}
    local paid, cells = {}, LuaHelper.GetEliminateCellData()
    for _, event in ipairs(Events()) do
        if Player.rounds[event.Type] then
            local more = not IsRace(event) and (cells[tonumber(event.ExtraArgs)] or 0) or
                         LuaHelper.GetFivePersonCompetitionData() + MovePoints * steps
            local reached = {}
            Change(event, function() reached = Gain(event, more) end)
            if more > 0 then
                local line = Term(event.ActivityName) .. " +" .. more
                local lines = #reached > 0 and paid or Activities.gained
                lines[#lines + 1] = table.concat({line, table.unpack(reached)}, "\n")
            end
        end
    end
    if #paid > 0 then
        Activities.gained = paid
    end
    Activities.Settle()
end

-- ---- At the end of a round

-- What a prize brings more than another one, of each item; either may be missing.
local function Difference(prize, other)
    local more = {}
    for _, gift in ipairs(prize or {}) do
        more[gift.item] = (more[gift.item] or 0) + gift.count
    end
    for _, gift in ipairs(other or {}) do
        more[gift.item] = more[gift.item] and math.max(0, more[gift.item] - gift.count)
    end
    return more
end

-- Pays the races that are over, before anything counts for the next one. One that goes on afterwards, as a level began in it
-- or the clock was wrong, pays for a better place what that brings more.
function Activities.Settle()
    for _, event in ipairs(Events()) do
        for _, state in ipairs(IsRace(event) and Kept(event) or {}) do
            local isOver = state.round < Round(event) and state.points > 0
            for place, rival in ipairs(isOver and Standings(state, 1) or {}) do
                if rival.isPlayer and place < (state.paid or math.huge) then
                    Change(event, function()
                        local prizes = Activities.Prizes(event)
                        Player.Receive(Difference(prizes[place], prizes[state.paid]))
                        state.paid = place
                        state.result = {points = state.points, seed = state.seed, place = place}
                    end)
                end
            end
        end
    end
end

-- A race that has ended in a way that the player has not seen yet.
local function Ended()
    for _, event in ipairs(Events()) do
        for _, state in ipairs(Kept(event)) do
            if state.result then
                return event, state
            end
        end
    end
end

function Activities.HasResult() return Ended() ~= nil end

function Activities.ShowResult()
    local event, state = Ended()
    UIMgr.Open("Activity", event, state.result)
    Player.Change(function() state.result = nil end)
end

function Activities.Init()
    LuaHelper.Subscribe(GlobalEvent.Global_OnLevelInitCompleted, Join)
    for _, event in ipairs(Events()) do
        local name = event.ActivityName
        GameHallView.AddButton {
            name = name, icon = name:lower(), term = name .. "Short", color = "orange",
            isShown = function() return Running(name) end, click = function() UIMgr.Open("Activity", Running(name) or event) end,
        }
    end
end
