-- See TipsUtil.
TipsView = NewWindow("Tips")
