-- What a finished stage of a building has brought: a decoration, on a card that flies to the others.
BuildRewardView = NewWindow("BuildReward")

local look = Ground.Config.BuildRewardConfig

function BuildRewardView:Show(row)
    LuaUIMgr.IgnoreFurtherTaps(0.6, 1)  -- a tap too many costs nothing here
    local card, shade = self:Node("Tra_Card"), self:Node("Btn_Next")
    self:Text("Tra_Card/Img_Title/Txt_Title", "NewDecoration")
    self:Text("Tra_Card/Txt_Name", row.Name)
    self:Picture("Tra_Card/Img_Picture", Decorations.IconOf(row))
    card.LocalPosition, card.LocalAngles = Vector3(0, look.CardHeight, 0), Vector3(0, 0, 0)
    card:Get("CanvasGroup").Alpha, shade:Get("CanvasGroup").Alpha = 1, 1
    self:Pop("Tra_Card", look.CardScaleMin)
    local canTake = false
    local hint = self:Node("Txt_GoOn")
    local function mayTake(may)
        canTake = may
        hint:SetActive(may)
    end
    self:Text("Txt_GoOn", "TapToGoOn")
    After(look.LockScreenTime, function()
        if self:IsThere() then
            mayTake(true)
        end
    end)
    self:OnClick("Btn_Next", function()
        if canTake then
            mayTake(false)
            Tweens.Value(1, 0, look.MaskFadeOutTime, function(alpha) shade:Get("CanvasGroup").Alpha = alpha end):SetTarget(shade)
            Tweens.Kill(card)
            After(look.CardMoveInterval, function()
                if self:IsThere() then
                    Cards.Collect(card, function() self:Close() end)
                end
            end)
        end
    end)
end
