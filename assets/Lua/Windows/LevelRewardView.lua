-- What a won level has brought; the compiled side counts it up.
LevelRewardView = NewWindow("LevelReward")

function LevelRewardView.OnShow()
    LevelRewardView:Text("Tra_Anim/Img_Title/Txt_Title", "WellDone")
    LevelRewardView:Text("Tra_Anim/Btn_Continue/Txt_Name", "Continue")
end
