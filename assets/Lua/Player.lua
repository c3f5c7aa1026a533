-- What the player has reached and owns; it outlives the run. What belongs together changes together: it is written as
-- one, and nothing has changed when the function fails.
--
--     Player.Change(function()
--         Player.gold = Player.gold + 20
--         Player.garden.seeds[flower] = nil
--     end)
--
-- Whoever keeps more here says how it begins, before using it; what was saved goes on from there:
--
--     Player.Begin {garden = {fountain = 1, seeds = {}}}
--
-- Values are numbers, texts, switches and tables of those. Reach them through Player each time.
local json = require "rapidjson"

local MostHearts = 5
local HeartSeconds = 20 * 60

-- Texts have no numbers as keys.
local function Restore(value)
    if type(value) ~= "table" then
        return value
    end
    local own = {}
    for key, inner in pairs(value) do
        own[math.tointeger(key) or key] = Restore(inner)
    end
    return own
end

local saved, damage = json.decode(Settings.GetText("Player", "{}"))
if damage then
    TqReporter.Report("The player's progress cannot be read", damage)
end
Player = type(saved) == "table" and Restore(saved) or {}

-- Remembers a table and all below it. The function puts each back as it was; whoever holds one of them still has it.
local function Remember(own)
    local fields, inner = {}, {}
    for name, value in pairs(own) do
        fields[name] = value
        inner[#inner + 1] = type(value) == "table" and Remember(value) or nil
    end
    return function()
        for name in pairs(own) do
            own[name] = nil
        end
        for name, value in pairs(fields) do
            own[name] = value
        end
        for _, restore in ipairs(inner) do
            restore()
        end
    end
end

local function Encode()
    local values = {}
    for name, value in pairs(Player) do
        if type(value) ~= "function" then
            values[name] = value
        end
    end
    return json.encode(values)
end

local isChanging = false

-- Within another change it is a part of that.
function Player.Change(change)
    if isChanging then
        return change()
    end
    local restore = Remember(Player)
    Settings.OneWrite(function()
        isChanging = true
        local fine, result = xpcall(function()
            change()
            return Encode()
        end, debug.traceback)
        isChanging = false
        if not fine then
            restore()
            error(result, 0)
        end
        Settings.SetText("Player", result)
    end)
end

-- What is missing, or was something else once, is as in the beginning.
local function Complete(own, first)
    for name, value in pairs(first) do
        if type(own[name]) ~= type(value) then
            own[name] = Restore(value)
        elseif type(value) == "table" then
            Complete(own[name], value)
        end
    end
end

function Player.Begin(first)
    Complete(Player, first)
end

Player.Begin {
    level = 1,
    levels = 0,         -- so many there were when the player was here last
    gold = 100,
    hearts = MostHearts,
    heartTime = 0,      -- when the last missing heart began to grow
    magic = {3, 3, 3},  -- of each booster in the level
    gifts = {0, 0, 0, 0, 0, 0},  -- of each special piece that a level may begin with
    -- On the level that is played: boosters, how often moves were bought, and gifts, which are the player's to its end.
    spent = {magic = {0, 0, 0}, steps = 0, gifts = {}},
    streak = 0,         -- levels won in a row
    abTestId = -1,
    sound = true,
    music = true,
    vibration = true,
    notifications = true,
}

function Player.AddGold(count)
    Player.Change(function() Player.gold = math.max(0, Player.gold + count) end)
end

-- Items by their numbers in the table; gifts and boosters follow theirs, from 1. Gifts and Boosters are how many kinds there
-- are: what was saved with later content may have more, and keeps them.
Item = {Heart = 4, Gold = 5, Cash = 6, Gift = 1000, Gifts = 6, Booster = 3000, Boosters = 3}

-- Where the player has an item of the table: a field, or a place in a list.
local Places = {[Item.Heart] = {"hearts"}, [Item.Gold] = {"gold"}, [Item.Cash] = {"cash"}}
for gift = 1, Item.Gifts do
    Places[Item.Gift + gift] = {"gifts", gift}
end
for booster = 1, Item.Boosters do
    Places[Item.Booster + booster] = {"magic", booster}
end

function Player.CanReceive(item) return Places[item] ~= nil end

local function Where(item)
    local name, index = table.unpack(Places[item])
    return index and Player[name] or Player, index or name
end

-- How many the player has.
function Player.Count(item)
    local list, place = Where(item)
    return list[place]
end

-- Gives so many of each item, by its number. Part of a Player.Change, together with what it is for: that must not fail
-- for an item that only a later version knows.
function Player.Receive(items)
    for item, count in pairs(items) do
        if Player.CanReceive(item) then
            local list, place = Where(item)
            list[place] = math.max(0, math.min(list[place] + count, item == Item.Heart and MostHearts or math.maxinteger))
        else
            TqReporter.Report("Nobody can be given an item", tostring(item))
        end
    end
end

-- Gold for an item, which the function gives. False, and nothing has changed, when there is not enough.
function Player.Buy(item, price, give)
    if Player.gold < price then
        return false
    end
    Player.Change(function()
        Player.gold = Player.gold - price
        give()
    end)
    Services.Report("Purchase", {item = item, gold = price})
    return true
end

-- Those that have grown meanwhile included.
function Player.Hearts()
    local now = os.time()
    if Player.heartTime > now then  -- the device's clock was set back
        Player.Change(function() Player.heartTime = now end)
    end
    local grown = (now - Player.heartTime) // HeartSeconds
    if Player.hearts < MostHearts and grown > 0 then
        Player.Change(function()
            Player.hearts = math.min(MostHearts, Player.hearts + grown)
            Player.heartTime = Player.heartTime + grown * HeartSeconds
        end)
    end
    return Player.hearts
end

-- Until the next one has grown; nil when none is missing.
function Player.SecondsToHeart()
    return Player.Hearts() < MostHearts and HeartSeconds - (os.time() - Player.heartTime) or nil
end

function Player.SecondsToAllHearts()
    return (Player.SecondsToHeart() or 0) + math.max(0, MostHearts - Player.hearts - 1) * HeartSeconds
end

function Player.HasAllHearts() return Player.Hearts() == MostHearts end

function Player.LoseHeart()
    Player.Change(function()
        if Player.HasAllHearts() then
            Player.heartTime = os.time()
        end
        Player.hearts = math.max(0, Player.hearts - 1)
    end)
end

function Player.FillHearts()
    Player.Change(function() Player.hearts = MostHearts end)
end

function Player.ApplySwitches()
    LuaHelper.MuteSound(not Player.sound)
    LuaHelper.MuteBgm(not Player.music)
    LuaHelper.SetVibrationEnableState(Player.vibration)
    if not Player.notifications then
        NativeNotificationsManager.CancelAllNotification()
    end
end
