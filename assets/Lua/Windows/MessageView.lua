-- A question with two answers.
MessageView = NewWindow("Message")

-- The first answer is the one that the player is likely to want. The answers' terms are "Yes" and "No" if not given. The
-- value stands for {0} in the question.
function MessageView.Ask(term, yes, no, answers, value)
    UIMgr.Open("Message", term, yes, no, answers or {"Yes", "No"}, value)
end

function MessageView:Show(term, yes, no, answers, value)
    local function answer(path, action)
        self:OnClick(path, function()
            self:Close()
            if action then
                action()
            end
        end)
    end
    self:Node("Tra_Anim/Img_Title"):SetActive(false)
    self:Text("Tra_Anim/Txt_Message", term, value)
    self:Text("Tra_Anim/Btn_Ok/Txt_Name", answers[1])
    self:Text("Tra_Anim/Btn_Cancel/Txt_Name", answers[2])
    answer("Tra_Anim/Btn_Ok", yes)
    answer("Tra_Anim/Btn_Cancel", no)
end
