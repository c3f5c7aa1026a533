-- Before a level whose pieces are not all there yet.
LoadingView = NewWindow("Loading")

function LoadingView.OnShow()
    LoadingView:Text("Txt_Tip", "Loading")
end
