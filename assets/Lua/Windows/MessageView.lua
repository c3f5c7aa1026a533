-- A question with two answers.
MessageView = NewWindow("Message")

local Height, OfferHeight = 620, 840

-- The first answer is the one that the player is likely to want. The answers' terms are "Yes" and "No" if not given. The
-- value stands for {0} in the question.
function MessageView.Ask(term, yes, no, answers, value)
    UIMgr.Open("Message", term, yes, no, answers or {"Yes", "No"}, value)
end

-- The same about an item that costs gold. The value is a function if it follows the time; without one there is nothing to
-- ask any more, and the answer is no.
function MessageView.Offer(item, price, term, yes, no, value)
    UIMgr.Open("Message", term, yes, no, {[2] = "No"}, value, Rows("Item")[item].Icon, price, Item.Gold)
end

-- The same about something on the island, which costs money.
function MessageView.OfferHere(picture, price, term, yes)
    UIMgr.Open("Message", term, yes, nil, {[2] = "No"}, nil, picture, price, Item.Cash)
end

-- The button that the phone's back key presses; none if both answers have consequences.
local harmless
function MessageView.HarmlessAnswer() return harmless end

function MessageView:Show(term, yes, no, answers, value, picture, price, currency)
    local function answer(path, action)
        self:OnClick(path, function()
            self:Close()
            if action then
                action()
            end
        end)
    end
    self:Node("Tra_Anim/Img_Title"):SetActive(false)
    self:Text("Tra_Anim/Btn_Cancel/Txt_Name", answers[2])
    answer("Tra_Anim/Btn_Ok", yes)
    answer("Tra_Anim/Btn_Cancel", no)
    harmless = (price or not no) and "Btn_Cancel" or not yes and "Btn_Ok" or ""

    self:Node("Tra_Anim").SizeDelta = Vector2(880, price and OfferHeight or Height)
    for _, path in ipairs({"Img_Item", "Img_Gold", "Btn_Ok/Img_Gold"}) do
        self:Node("Tra_Anim/" .. path):SetActive(price ~= nil)
    end
    self:Node("Tra_Anim/Btn_Ok/Txt_Name").AnchoredPosition = Vector2(price and -34 or 0, 6)
    if price then
        LuaUIMgr.IgnoreFurtherTapsEverywhere()  -- who taps about, on the land or a board, would pay
        local coin = Rows("Item")[currency].Icon
        self:Picture("Tra_Anim/Img_Item", picture)
        self:Picture("Tra_Anim/Btn_Ok/Img_Gold", coin)
        self:Picture("Tra_Anim/Img_Gold/Img_Icon", coin)
        self:Number("Tra_Anim/Btn_Ok/Txt_Name", price)
    else
        self:Text("Tra_Anim/Btn_Ok/Txt_Name", answers[1])
    end
    local valueNow = type(value) == "function" and value or function() return value or "" end
    self:EachSecond(function()
        local now = valueNow()
        if not now then
            self:Close()
            return no and no()
        end
        self:Text("Tra_Anim/Txt_Message", term, now)
        if price then
            self:Number("Tra_Anim/Img_Gold/Txt_Count", Player.Count(currency))
        end
    end)
end
