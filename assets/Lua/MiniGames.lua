-- The games beside the levels: what they cost, what they bring, how each stands.
require "Player"
require "GameHallView"

MiniGames = {
    TokensPerWin = 10,    -- for a level
    TokensAtFirst = 10,  -- when a game is entered for the first time; enough for any of them
}

-- Each game keeps its own state in Player.games.NAME.
Player.Begin {tokens = 10, games = {}, introduced = {}}

-- What a row of the table "Reward" names: see ItemsOf. One that is not there counts as nothing: what it is for must not
-- fail.
function MiniGames.Prize(id)
    local row = Rows("Reward")[id]
    if not row then
        TqReporter.Report("There is no such prize", tostring(id))
    end
    return ItemsOf(row and row.CommonItem)
end

-- Gives it. Part of a Player.Change, together with what it is for.
function MiniGames.Pay(id)
    local paid = MiniGames.Prize(id)
    for _, gift in ipairs(paid) do
        Player.Receive {[gift.item] = gift.count}
    end
    return paid
end

-- "+50 gold   +1 hammer", without what only a later version can give.
function MiniGames.Name(prize)
    local texts = {}
    for _, gift in ipairs(prize) do
        texts[#texts + 1] = Player.CanReceive(gift.item) and Term("Item" .. gift.item, gift.count) or nil
    end
    return table.concat(texts, "   ")
end

function MiniGames.Tell(paid) TipsUtil.Show(MiniGames.Name(paid)) end

-- False, with a word to the player, when there are not enough tokens.
function MiniGames.CanPay(tokens)
    if Player.tokens < tokens then
        Say("NoTokens")
    end
    return Player.tokens >= tokens
end

-- ---- Into a game and back

local function Show(scene, shown)
    LuaHelper.ImmediatelyLoadScene("scenes/" .. scene .. ".json", function(done) done() end, shown)
end

-- The first time begins with a film, and with tokens to play for.
function MiniGames.Enter(game)
    LuaUIMgr.CutSoftly()
    LuaHelper.CloseWindow("GameHall")
    HomeWorld.Show(false)
    Show(game.scene, function()
        local isNew = not Player.introduced[game.scene]
        if isNew then
            Player.Change(function()
                Player.introduced[game.scene] = true
                Player.tokens = Player.tokens + MiniGames.TokensAtFirst
            end)
        end
        LuaUIMgr.OpenWindowSyncSafe(game.name)
        LuaHelper.StopAllBgm()
        LuaHelper.PlayBGM(Bgm.DigtreasureBgm)
        if isNew then
            UIMgr.Open("GameIntro", game)
        end
    end)
end

function MiniGames.Leave(window)
    LuaUIMgr.CutSoftly()
    LuaHelper.CloseWindow(window)
    HomeWorld.Show(true)
    Show("login", function() LuaUIMgr.OpenWindowSyncSafe("GameHall") end)
end

-- How a game stands may change many times in a frame, and is written once at its end: the functions that have been given
-- until then, each once, in one Player.Change.
local changes = {}

function MiniGames.Changed(write)
    for _, known in ipairs(changes) do
        if known == write then
            return
        end
    end
    if #changes == 0 then
        LuaHelper.AddFrame(1, MiniGames.Write, 1)
    end
    changes[#changes + 1] = write
end

function MiniGames.Write()
    if #changes > 0 then
        local writes = changes
        changes = {}
        Player.Change(function()
            for _, write in ipairs(writes) do
                write()
            end
        end)
    end
end

local Games = {  -- each opens with a level
    {name = "PinBall", scene = "pinball", level = 10},
    {name = "CoinPusher", scene = "coinpusher", level = 22},
    {name = "Cleanup", scene = "cleanup", level = 34},
}

-- There, but never entered.
function MiniGames.IsNew(name)
    for _, game in ipairs(Games) do
        if game.name == name then
            return Player.level >= game.level and not Player.introduced[game.scene]
        end
    end
    return false
end

for _, game in ipairs(Games) do
    GameHallView.AddButton {
        name = game.name, icon = game.scene, term = game.name, side = "Left", color = "violet",
        isShown = function() return Player.level >= game.level or Player.introduced[game.scene] end,
        click = function() MiniGames.Enter(game) end,
    }
end
