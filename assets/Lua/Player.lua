-- What the player has reached and owns. It outlives the run; Save() after a change.
local json = require "rapidjson"

local MostHearts = 5
local HeartSeconds = 20 * 60

Player = {
    level = 1,
    gold = 100,
    hearts = MostHearts,
    heartTime = 0,      -- when the last missing heart began to grow
    magic = {3, 3, 3},  -- of each booster in the level
    streak = 0,         -- levels won in a row
    abTestId = -1,
    sound = true,
    music = true,
    language = "",      -- that of the device
}

local function Saved()
    local saved = {}
    for name, value in pairs(Player) do
        if type(value) ~= "function" then
            saved[name] = value
        end
    end
    return saved
end

local loaded, damage = json.decode(Settings.GetText("Player", "{}"))
if damage then
    TqReporter.Report("The player's progress cannot be read", damage)
end
for name, value in pairs(Saved()) do
    if type(loaded) == "table" and type(loaded[name]) == type(value) then
        Player[name] = loaded[name]
    end
end

function Player.Save()
    Settings.SetText("Player", json.encode(Saved()))
end

function Player.AddGold(count)
    Player.gold = math.max(0, Player.gold + count)
    Player.Save()
end

-- False, and nothing changed, when there is not enough.
function Player.Pay(gold)
    if Player.gold < gold then
        return false
    end
    Player.AddGold(-gold)
    return true
end

-- Those that have grown meanwhile included.
function Player.Hearts()
    local now = os.time()
    Player.heartTime = math.min(Player.heartTime, now)  -- the device's clock may have been set back
    local grown = (now - Player.heartTime) // HeartSeconds
    if Player.hearts < MostHearts and grown > 0 then
        Player.hearts = math.min(MostHearts, Player.hearts + grown)
        Player.heartTime = Player.heartTime + grown * HeartSeconds
        Player.Save()
    end
    return Player.hearts
end

function Player.HasAllHearts() return Player.Hearts() == MostHearts end

function Player.LoseHeart()
    if Player.HasAllHearts() then
        Player.heartTime = os.time()
    end
    Player.hearts = math.max(0, Player.hearts - 1)
    Player.Save()
end

function Player.FillHearts()
    Player.hearts = MostHearts
    Player.Save()
end

function Player.ApplySwitches()
    LuaHelper.MuteSound(not Player.sound)
    LuaHelper.MuteBgm(not Player.music)
end
