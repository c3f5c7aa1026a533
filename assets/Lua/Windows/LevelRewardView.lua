-- What a won level has brought; the compiled side counts it up.
LevelRewardView = NewWindow("LevelReward")

function LevelRewardView.OnShow()
    LevelRewardView:Node("Img_Shade"):SetActive(false)  -- the level is dark already
    LevelRewardView:Text("Tra_Anim/Img_Title/Txt_Title", "Level", Player.level - 1)
    LevelRewardView:Text("Tra_Anim/Btn_Continue/Txt_Name", "Continue")
end
