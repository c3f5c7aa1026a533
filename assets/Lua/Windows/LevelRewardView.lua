-- What a won level has brought; the compiled side counts it up. The level's window lies above it with what is touched.
LevelRewardView = NewWindow("LevelReward")

function LevelRewardView:Show()
    LuaUIMgr.IgnoreFurtherTaps(0.6, 1)  -- a tap too many costs nothing here
    self:Picture("Img_Scene", LevelMgr.GetLevelBgPathFunc())
    self:Text("Tra_Anim/Img_Title/Txt_Title", "Level", Player.level - 1)
    self:Write("Tra_Anim/Txt_Events", table.concat(Activities.gained, "\n"))
    Tweens.Value(0, 1, 0.3, function(share) self.Group.Alpha = share end):SetTarget(self.Root)
    Tweens.Rotate(self:Node("Img_Rays"), Vector3(0, 0, -360), 40):SetEase(Ease.Linear):SetLoops(-1):SetTarget(self.Root)
end

function LevelRewardView.OnHide()
    Tweens.Kill(LevelRewardView.Root)
end
