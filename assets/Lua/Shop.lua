-- Gold for money. The phone's store takes the payment, the game's server verifies the order, and gold and order are
-- written as one: whenever the game is stopped, what was paid is delivered once.
Shop = {
    Offers = {  -- by the names in Products.json
        {product = "gold_handful", gold = 500},
        {product = "gold_bag", gold = 1200},
        {product = "gold_chest", gold = 3500},
        {product = "gold_treasure", gold = 8000}
    }
}

Player.Begin {orders = {}}  -- those that have been delivered

function Shop.Init()
    LuaHelper.Subscribe(GlobalEvent.Global_ShopBuySuccess, function(_, _, order) Shop.Deliver(order) end)
    LuaHelper.Subscribe(GlobalEvent.Global_ShopBuyFail, function(_, reason)
        if reason ~= "UserCancelled" then
            Say("PurchaseFailed")
        end
    end)
end

-- There are prices, and the server that verifies what was paid knows the player.
function Shop.IsOpen() return Services.IsSignedIn() and IAPManager.State() == IAPState.Initialized end

-- If it is closed, perhaps not for long: both are asked again now and then, however often somebody wants gold.
local hasAsked = false
function Shop.Connect()
    if not hasAsked and not Shop.IsOpen() then
        hasAsked = true
        After(5, function() hasAsked = false end)
        Services.OnHall()
        IAPManager.OnInit()
    end
end

-- Without a connection it has only what costs gold. Whoever sent the player there is told when he comes back.
function Shop.Open(back) UIMgr.Open("Shop", back) end

-- For who has too little gold. He comes back with or without more.
function Shop.GetGold(back)
    Shop.Connect()
    if Shop.IsOpen() then
        Shop.Open(back)
    else
        Say("ShopClosed")
        if back then
            back()
        end
    end
end

-- ---- What costs gold

-- The row of the table "Goods" that brings an item, or nil.
function Shop.GoodsOf(item)
    for _, goods in pairs(Rows("Goods")) do
        local first = ItemsOf(goods.Items)[1]
        if first and first.item == item then
            return goods
        end
    end
end

-- Not what only a later version can give.
function Shop.CanSell(goods)
    local items = ItemsOf(goods.Items)
    for _, piece in ipairs(items) do
        if not Player.CanReceive(piece.item) then
            return false
        end
    end
    return #items > 0
end

-- False, and nothing has changed, when there is not enough gold, or the player cannot be given what is sold.
function Shop.Buy(goods)
    local isBought = Shop.CanSell(goods) and Player.Buy(goods.Name, goods.Cost1, function()
        for _, piece in ipairs(ItemsOf(goods.Items)) do
            Player.Receive {[piece.item] = piece.count}
        end
    end)
    if LuaUIMgr.IsShowing("Level") then
        LevelView.ShowBoosters()
    end
    return isBought
end

-- ---- What costs money

-- What the last run has left, or the server could not verify. Without a network at the start the store was not reached:
-- it tells what has been paid once it is.
function Shop.Settle()
    if IAPManager.State() == IAPState.InitFail then
        IAPManager.OnInit()
    end
    for _, order in ipairs(IAPManager.IAPList()) do
        Shop.Deliver(order)
    end
end

local function Has(list, value)
    for _, one in ipairs(list) do
        if one == value then
            return true
        end
    end
    return false
end

local function GoldOf(order)
    for _, offer in ipairs(Shop.Offers) do
        local product = IAPManager.GetProductInfo(offer.product)
        if product and product.Id == order.ProductId then
            return offer.gold * order.Quantity, product
        end
    end
    error("Nobody knows what was bought as " .. order.ProductId)
end

-- What keeps gold from coming is told once, and again to who wants to buy.
local told = {}
local function Tell(reason)
    if not told[reason] then
        told[reason] = true
        Say(reason)
    end
end

-- While an offer that was paid has not been delivered, the store does not sell it again, but tells of it once more.
function Shop.Purchase(offer)
    told = {}
    if not Settings.Flush() then
        Say("SavingFails")
    end
    if not IAPManager.PurchaseClicked(offer.product, "") then
        Say("PurchaseFailed")
    end
end

-- The server is out of reach, or the disk is full, of which the game tells: orders are settled as soon as possible.
local isWaiting = false
local function TryLater()
    if not isWaiting then
        isWaiting = true
        After(20, function()
            isWaiting = false
            Shop.Settle()
        end)
    end
end

-- The store keeps an order until what it has brought lies on the disk.
local function Confirm(order)
    if Settings.Flush() then
        IAPManager.OnConfirmPendingPurchase(order.OrderId)
    else
        TryLater()
    end
end

-- An order belongs to the player as whom the server first heard of it, even if its answer was lost and somebody else has
-- signed in since. So each session with which it may have been asked for is kept until it is delivered, on a line of its own.
local MostSessions = 8
local function SessionsKey(order) return "OrderSession_" .. order.OrderId end

-- Those of an order, now with this one, if there is one.
local function Keep(order, session)
    local sessions = {}
    for kept in Settings.GetText(SessionsKey(order)):gmatch("[^\n]+") do
        sessions[#sessions + 1] = kept
    end
    if session and not Has(sessions, session) then
        if #sessions == MostSessions then
            table.remove(sessions, 2)  -- the first one is the likeliest
        end
        sessions[#sessions + 1] = session
        Settings.SetText(SessionsKey(order), table.concat(sessions, "\n"))
    end
    return sessions
end

local function Pay(order)
    local gold, product = GoldOf(order)
    Player.Change(function()
        Player.gold = Player.gold + gold
        table.insert(Player.orders, order.OrderId)
        Settings.Delete(SessionsKey(order))
    end)
    Services.Report("Payment", {product = order.ProductId, price = product.PriceValue, currency = product.CurrencyCode})
    GameHallView.ShowGold()
end

local function OnNoAnswer()
    Tell("PurchaseWaits")
    TryLater()
end

-- Calls ask() with the next session with which the server has not refused the order: one of those that are kept, also that of who
-- signs in meanwhile, then a new one of this phone's guest, whose last one may have ended. If there is none, only the player
-- knows whose order it is, and it stays with the store.
local function NextSession(order, state, ask)
    for _, session in ipairs(Keep(order, Services.Session())) do
        if not state.refused[session] then
            return ask(session)
        end
    end
    if not Services.Session() then
        return  -- whoever signs in next is asked for it
    end
    Services.Doubt()
    if state.wasGuestAsked then
        return Tell("SignInForGold")
    end
    state.isAsking = true
    Services.AskForGuest(function(session, isNobody)
        state.isAsking = false
        if not session and not isNobody then
            return OnNoAnswer()
        end
        state.wasGuestAsked = true
        Keep(order, session)
        NextSession(order, state, ask)
    end)
end

local function Verify(order, state)
    NextSession(order, state, function(session)
        if not Settings.Flush() then
            return TryLater()
        end
        state.isAsking = true
        local question = {orderId = order.OrderId, productId = order.ProductId, receipt = order.Receipt}
        Services.Ask("/recharge/verifyOrder", question, function(isGood, code)
            state.isAsking = false
            if isGood then
                Pay(order)
                Confirm(order)
            elseif code then
                state.refused[session] = true
                Verify(order, state)
            else
                OnNoAnswer()
            end
        end, session)
    end)
end

-- What this run knows of each order, by its id: {isAsking, wasGuestAsked, refused}, the last by sessions.
local states = {}

function Shop.Deliver(order)
    local state = states[order.OrderId] or {}
    states[order.OrderId] = state
    if Has(Player.orders, order.OrderId) then
        Confirm(order)
    elseif not state.isAsking then
        state.refused = {}
        Verify(order, state)
    end
end
