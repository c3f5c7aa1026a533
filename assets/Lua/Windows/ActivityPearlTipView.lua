-- Before a level: a competition has begun. The level waits a little longer than this can be read.
ActivityPearlTipView = NewWindow("ActivityPearlTip")

function ActivityPearlTipView:Show()
    ActivityPearlTipView:Text("Img_Back/Txt_Tip", "RaceBegins")
    After(1.7, function() LuaHelper.CloseWindow("ActivityPearlTip") end)
end
