-- Decorations that the player owns and that stand nowhere. Finished stages of buildings bring them as cards, and what is
-- taken off a land comes back.
Cards = {}

Player.Begin {home = {stored = {}}}  -- how many there are of each, by its id

function Cards.Count(row) return math.tointeger(Player.home.stored[row.Id]) or 0 end

-- Part of a Player.Change.
function Cards.Add(row, count)
    local left = Cards.Count(row) + count
    Player.home.stored[row.Id] = left > 0 and left or nil
end

local function Button() return GameHallView:Node("Tra_Safe/Tra_Left/Btn_Decorate") end

-- Calls with the values of a curve, one after the other.
local function Follow(node, keys, seconds, set)
    local curve = Curve.Of(keys)
    return Tweens.Value(0, 1, seconds, function(time) set(curve:Evaluate(time)) end):SetEase(Ease.Linear):SetTarget(node)
end

local function Receive()
    local look, button = Ground.Config.BuildRewardConfig, Button()
    Follow(button, look.CardBtnScaleCurve, look.CardBtnScaleTime, function(share)
        local size = 1 + (look.CardBtnScale - 1) * share
        button.LocalScale = Vector3(size, size, 1)
    end)
end

-- A card of a window flies to the button for decorations.
function Cards.Collect(card, done)
    local look, from, to = Ground.Config.BuildRewardConfig, card.Position, Button().Position
    local high, x, y = look.CardMoveCurveMaxHeight, 0, 0
    local function move()
        local arc = 4 * x * (1 - x)
        card.Position = Vector3(from.x + (to.x - from.x) * x + high[1] * arc, from.y + (to.y - from.y) * y + high[2] * arc, from.z)
    end
    Follow(card, look.CardMoveXCurve, look.CardMoveXDuration, function(share) x = share move() end)
    Follow(card, look.CardMoveYCurve, look.CardMoveYDuration, function(share) y = share move() end):OnComplete(function()
        Receive()
        done()
    end)
    local size = {x = 1, y = 1}
    for axis, keys in pairs({x = look.CardScaleXCurve, y = look.CardScaleYCurve}) do
        Follow(card, keys, look.CardMoveXDuration, function(share)
            size[axis] = 1 + (look.CardScaleMin - 1) * share
            card.LocalScale = Vector3(size.x, size.y, 1)
        end)
    end
    Follow(card, look.CardRotaCurve, look.CardMoveXDuration, function(share)
        card.LocalAngles = Vector3(0, 0, look.CardRota * share)
    end)
    Follow(card, look.CardAlphaCurve, look.CardMoveXDuration, function(share)
        card:Get("CanvasGroup").Alpha = 1 + (look.CardAlpha - 1) * share
    end)
end

-- The same for what has stood on the land, from there.
function Cards.Recover(row, place)
    local look, to = Ground.Config.BuildRecoveryConfig, Button().Position
    local card = LuaHelper.InstantiateSync("template_ui_decorationcard", GameHallView:Node("Tra_Bubbles"))
    card:Find("Img_Picture"):Get("Picture").Sprite = LuaHelper.LoadSyncSprite(Decorations.IconOf(row))
    card.LocalPosition = BuildMapMgr.On3DToUI(card.Parent, place)
    local from, high = card.Position, look.CardMoveCurveMaxHeight
    local over = Vector3((from.x + to.x) / 2 + high[1], math.max(from.y, to.y) + high[2], from.z)
    BuildMapMgr.OnBuildRewardAction(card, over, to, look.CardMoveDuration, Curve.Of(look.CardMoveCurve),
        look.CardScaleXMin, Curve.Of(look.CardScaleXCurve), look.CardRota, Curve.Of(look.CardRotaCurve),
        look.CardAlpha, Curve.Of(look.CardAlphaCurve), function()
            Receive()
            LuaHelper.ReleaseInstance(card)
        end)
end
