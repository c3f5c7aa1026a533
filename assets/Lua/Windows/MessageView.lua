-- A question with two answers.
MessageView = NewWindow("Message")

local question

-- The first answer is the one that the player is likely to want. The answers' terms are "Yes" and "No" if not given. The
-- value stands for {0} in the question.
function MessageView.Ask(term, yes, no, answers, value)
    question = {term = term, yes = yes, no = no, answers = answers or {"Yes", "No"}, value = value}
    LuaUIMgr.OpenWindowSyncSafe("Message")
end

function MessageView.OnShow()
    local self = MessageView
    local function answer(path, action)
        self:OnClick(path, function()
            self:Close()
            if action then
                action()
            end
        end)
    end
    self:Node("Tra_Anim/Img_Title"):SetActive(false)
    self:Text("Tra_Anim/Txt_Message", question.term, question.value)
    self:Text("Tra_Anim/Btn_Ok/Txt_Name", question.answers[1])
    self:Text("Tra_Anim/Btn_Cancel/Txt_Name", question.answers[2])
    answer("Tra_Anim/Btn_Ok", question.yes)
    answer("Tra_Anim/Btn_Cancel", question.no)
end
