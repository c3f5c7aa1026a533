-- How the difficulty follows the player; the compiled side asks for it and tells what it has done.
DDAMgr = {}

local function NoTries()
    return {tries = 0, wins = 0, unaided = 0, pure = 0, steps = 0, magic = 0, left = 0, missing = 0, streak = 0}
end

-- The version of the rules that the player began with, 0 for none; how often the level to play was lost; how many levels
-- in a row were won at the first try; and what analysts count: since ever and today.
Player.Begin {difficulty = {
    version = 0, lost = 0, first = 0,
    total = NoTries(), today = NoTries(), day = 0, days = 0, sessions = 0, sessionsToday = 0,
    longestStreak = 0, mostTries = 0, lastLeft = 0, lastMissing = 0, stepsTime = 0, magicTime = 0
}}
local session = NoTries()

function DDAMgr.GetTestId() return Player.abTestId end
function DDAMgr.SetTestId(id)
    Player.Change(function() Player.abTestId = id end)
end

-- From -2, as easy as can be, to 2.
function DDAMgr.GetDDAIndex(level)
    local own = Player.difficulty
    if own.lost >= 2 then
        return own.lost >= 4 and -2 or -1
    end
    return math.min(own.first // 10, 2)
end

function DDAMgr.GetDDAVersion() return Player.difficulty.version end
function DDAMgr.SetDDAVersion(version)
    Player.Change(function() Player.difficulty.version = version end)
end

-- What the level in play has told: its last move, and how often its ratios were changed.
local move, changes = nil, 0

function DDAMgr.OnDDARatioChangeInLevel(change) changes = changes + 1 end
function DDAMgr.EventRecord(data)
    if data.CurStep == 1 then
        changes = 0
    end
    move = data
end

local function Report(isWon)
    if move then
        local names = {"level", "try", "moves", "index", "changes", "won"}
        local values = {move.Level, move.TryCount, move.CurStep, move.DDAIndex, changes, isWon and 1 or 0}
        SDKMgr.EventRecordWithParams("LevelDifficulty", table.concat(names, "\1"), table.concat(values, "\1"), "nnnnnn")
        move = nil
    end
end

-- ---- Each try counts. Both are part of a Player.Change.

local function Count(isWon, left, missing)
    local own = Player.difficulty
    local day = os.time() // (24 * 60 * 60)
    if own.day ~= day then
        own.day, own.days, own.today, own.sessionsToday = day, own.days + 1, NoTries(), 0
        session = NoTries()  -- phones keep a game for days
    end
    if session.tries == 0 then
        own.sessions, own.sessionsToday = own.sessions + 1, own.sessionsToday + 1
    end
    local steps = Player.spent.steps
    local magic = Player.spent.magic[1] + Player.spent.magic[2] + Player.spent.magic[3]
    for _, tries in ipairs({own.total, own.today, session}) do
        tries.tries = tries.tries + 1
        tries.wins = tries.wins + (isWon and 1 or 0)
        tries.unaided = tries.unaided + (isWon and steps == 0 and 1 or 0)
        tries.pure = tries.pure + (isWon and steps == 0 and magic == 0 and 1 or 0)
        tries.streak = isWon and tries.streak + 1 or 0
        tries.steps, tries.magic = tries.steps + steps, tries.magic + magic
        tries.left, tries.missing = tries.left + left, tries.missing + missing
    end
    own.lastLeft, own.lastMissing = left, missing
    own.longestStreak = math.max(own.longestStreak, own.total.streak)
    own.mostTries = math.max(own.mostTries, own.lost + 1)
    own.stepsTime = steps > 0 and os.time() or own.stepsTime
    own.magicTime = magic > 0 and os.time() or own.magicTime
end

function DDAMgr.OnWon(left)
    Report(true)
    Count(true, left, 0)
    local own = Player.difficulty
    own.first = own.lost == 0 and own.first + 1 or 0
    own.lost = 0
end

function DDAMgr.OnLost()
    Report(false)
    Count(false, 0, math.max(0, -LuaHelper.PredictRemainStepInLevelFail()))
    local own = Player.difficulty
    own.lost = own.lost + 1
    own.first = 0
end

-- ---- For the records of tries; what a place in these lists means stands in difficulty/playdata/LevelPlayData.h

-- Nobody can pay for anything.
function DDAMgr.GetUserData() return {0, 0, Player.gold, Player.Hearts()} end

function DDAMgr.GetAbilityData()
    local own = Player.difficulty
    local total, today, sessions, days = own.total, own.today, math.max(own.sessions, 1), math.max(own.days, 1)
    return {
        total.tries, total.wins, total.unaided, total.pure, total.tries - total.wins, total.steps, total.left,
        own.lastLeft, total.missing, own.lastMissing, total.streak, own.longestStreak, own.mostTries, 0, 0, 0, total.magic,
        own.stepsTime, own.magicTime, own.sessions,
        session.streak, session.tries, total.tries / sessions, session.wins, total.wins / sessions, session.steps,
        total.steps / sessions, session.magic, total.magic / sessions,
        days, today.streak, today.tries, total.tries / days, today.wins, total.wins / days, today.steps, total.steps / days,
        today.magic, total.magic / days, own.sessionsToday, own.sessions / days, 0, total.left / sessions,
        total.missing / sessions, 0, 0, 0, 0, today.left, today.missing
    }
end

-- A streak has a stage; below 0 is what does not take place.
function DDAMgr.GetActivityData()
    local stage = LevelMgr.WinStreakIsActive() and LevelMgr.GetCurWinStreak() or -1
    return {stage, 0, 0, 0, 0, -1, 0, 0, -1, 0, -1, -1, 0, 0, 0, 0, 0, 0}
end
function DDAMgr.GetBattleRoyalData() return {} end
function DDAMgr.GetDigTreasureData() return {false} end
function DDAMgr.GetFivePersonCompetitionData() return {false} end
function DDAMgr.GetFivePersonCompetitionResultHistory() return {} end
function DDAMgr.GetSkyDashData() return {false} end
function DDAMgr.GetSkyDashResultHistory() return {} end
