// A library needs at least one source, even if its layer has none.
