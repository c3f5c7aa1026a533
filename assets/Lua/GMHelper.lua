-- What developers' commands do with the game's scripts.
GMHelper = {}

-- Into the log, where developers see it.
function print(...)
    local texts = table.pack(...)
    for i = 1, texts.n do
        texts[i] = tostring(texts[i])
    end
    LuaHelper.Log(table.concat(texts, "\t"))
end

-- Short ones, for the file that development builds run (DebugLuaFileMgr).
GM = {}

function GM.Jump(level)
    assert(LuaHelper.CheckLevelExist(level), "There is no level " .. level)
    LuaHelper.ForceJumpLevel(level)
end

function GM.Give(gold)
    Player.AddGold(gold)
end

-- Ends the game; the next start is a new player's.
function GM.Forget()
    LuaHelper.ClearSaveDataFiles()
    LuaHelper.OnKillProcess()
end

-- ---- The player

function GMHelper.AddItemCount(item, count)
    assert(Player.CanReceive(item), "Nobody can be given the item " .. item)
    Player.Change(function() Player.Receive {[item] = count} end)
    GameHallView.ShowMoney()
end

function GMHelper.ReduceItemCount(item, count)
    GMHelper.AddItemCount(item, -count)
end

GMHelper.JumpLevel = GM.Jump

-- Runs just before the game ends.
function GMHelper.ClearLocalData() LuaHelper.ClearSaveDataFiles() end

-- Ten groups of nine: 101 to 109, 201 to 209, …
local Groups, CardsOfGroup = 10, 9

function GMHelper.AddCard(card, count)
    Player.Begin {cards = {}}
    Player.Change(function() Player.cards[card] = math.max(0, (Player.cards[card] or 0) + count) end)
end

function GMHelper.ReduceCard(card, count)
    GMHelper.AddCard(card, -count)
end

function GMHelper.CollectCardGroup(group)
    for card = group * 100 + 1, group * 100 + CardsOfGroup do
        GMHelper.AddCard(card, 1)
    end
end

function GMHelper.CollectAllCardGroups()
    for group = 1, Groups do
        GMHelper.CollectCardGroup(group)
    end
end

-- ---- Tutorials: 1 waits, 2 runs, 4 is finished

local TaskStates = {[0] = 1, [1] = 2, [2] = 4}

function GMHelper.GetTargetStateTaskList(state)
    local tasks = {}
    for task, now in pairs(LuaHelper.GetGuideTaskStates()) do
        if TaskStates[now] == state then
            table.insert(tasks, task)
        end
    end
    table.sort(tasks)
    return tasks
end

function GMHelper.GetTargetTaskInfo(task)
    local state = LuaHelper.GetGuideTaskStates()[task]
    return state and string.format("%d: %d", task, TaskStates[state])
end

-- ---- Messages for the log, by their types

function GMHelper.GetAllLogTypes()
    local types = {}
    for _, name in ipairs(LuaHelper.GetLogTypes()) do
        types[name] = name
    end
    return types
end

function GMHelper.GetLogOpenMap()
    local open = {}
    for _, name in ipairs(LuaHelper.GetLogTypes()) do
        open[name] = LuaHelper.TheLogTypeIsOpen(name)
    end
    return open
end

function GMHelper.OpenTargetLog(name) LuaHelper.SetLogTypeOpen(name, true) end
function GMHelper.CloseTargetLog(name) LuaHelper.SetLogTypeOpen(name, false) end

function GMHelper.OpenAllLog()
    for _, name in ipairs(LuaHelper.GetLogTypes()) do
        GMHelper.OpenTargetLog(name)
    end
end

-- ---- The rest

-- Whether the package talks to servers in the house.
function GMHelper.GetNetType() return LuaHelper.GetNetType() ~= 2 end

function GMHelper.CheckSchemeFileIntegrity()
    local missing = LuaHelper.GetMissingSchemes()
    print(#missing == 0 and "All tables are there" or "Tables that are missing or damaged: " .. table.concat(missing, ", "))
end

-- The parameters are JSON, or nothing.
function GMHelper.SendEvent(event, parameters)
    local value, wrong = nil, nil
    if parameters ~= "" then
        value, wrong = require "rapidjson".decode(parameters)
    end
    if wrong then
        error(wrong, 0)
    end
    LuaHelper.Publish(event, value)
end

-- What the command OpenReviewUI calls.
EUiView = {FiveStarRateView = function() Services.Offers.Rate() end}
WinUtils = {OpenView = function(open) open() end}

function GMHelper.TestVideo()
    UIMgr.Open("GameIntro", {name = "PinBall", scene = "pinball"})
end
