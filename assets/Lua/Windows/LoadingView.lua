-- Before a level whose pieces are not all there yet.
LoadingView = NewWindow("Loading")

function LoadingView:Show()
    LoadingView:Text("Txt_Tip", "Loading")
end
