# make_sounds: makes the practice game's clips. It knows nothing of the game, so that they are made anew only when it changes.
add_library(sound_maker tools/sound/Track.cpp tools/sound/Taps.cpp tools/sound/Battle.cpp tools/sound/Places.cpp
    tools/sound/Music.cpp)
target_include_directories(sound_maker PUBLIC ${PROJECT_SOURCE_DIR}/tools/sound)
target_link_libraries(sound_maker PUBLIC PkgConfig::SNDFILE Threads::Threads)
target_compile_options(sound_maker PRIVATE -O2)
add_executable(make_sounds tools/sound/main.cpp)
target_link_libraries(make_sounds PRIVATE sound_maker)
