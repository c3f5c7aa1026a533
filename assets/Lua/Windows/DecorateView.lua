-- The decorations for the home world, to choose one.
DecorateView = NewWindow("Decorate")

local rows  -- in the order in which they are shown

local function Fill(_, cell, place)
    local row = rows[place]
    local stored = Cards.Count(row)
    cell:Find("Img_Icon"):Get("Picture").Sprite = LuaHelper.LoadSyncSprite(Decorations.IconOf(row))
    cell:Find("Img_Cash"):SetActive(stored == 0)
    cell:Find("Txt_Price"):Get("Label").Text = stored > 0 and "× " .. stored or row.Cost
    DecorateView:OnRow(cell, function()
        if Player.cash < Decorations.PriceOf(row) then
            Say("NotEnoughCash")
            return
        end
        DecorateView:Close()
        Decorations.Place(row)
    end)
end

local function List() return DecorateView:Node("Tra_Anim/Tra_List"):Get("QsLuaGridScrollView") end

function DecorateView.Start() List():AddItemUIRefreshListener(Fill) end

function DecorateView:Show()
    self:Title("Decorate")
    rows = Decorations.All()
    local places = {}
    for place in ipairs(rows) do
        places[place] = place
    end
    List():InitScrollView(self:Node("Tra_Anim/Btn_Decoration"), places)
end
