-- What a game is about: its film and a line of text, and what there is to begin with.
GameIntroView = NewWindow("GameIntro")

function GameIntroView:Show(game)
    self:Text("Tra_Anim/Img_Title/Txt_Title", game.name)
    self:Text("Tra_Anim/Txt_Message", game.name .. "Intro")
    self:Text("Tra_Anim/Tra_Tokens/Txt_Count", "TokensAtFirst", MiniGames.TokensAtFirst)
    self:Text("Tra_Anim/Btn_Close/Txt_Name", "Play")
    self:Node("Tra_Anim/Img_Frame/Img_Film"):Get("VideoLRawImage"):LoadAsyncVideo("video_" .. game.scene, nil)
    self:OnClick("Tra_Anim/Btn_Close", function() self:Close() end)
end
