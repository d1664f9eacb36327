// Keeps a floor without sources a library that can be linked.
