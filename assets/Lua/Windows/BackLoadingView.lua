-- On the way back to the hall.
BackLoadingView = NewWindow("BackLoading")
