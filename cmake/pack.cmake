# pack_assets: makes of data/ what an asset server offers. A library as well, so that tests can pack their own.
add_library(asset_packer tools/pack/AssetPacker.cpp tools/pack/SheetChecks.cpp)
target_include_directories(asset_packer PUBLIC ${PROJECT_SOURCE_DIR}/tools/pack)
target_link_libraries(asset_packer PUBLIC kelmor_services)
kelmor_outside_headers(asset_packer)
add_executable(pack_assets tools/pack/main.cpp cmake/sanitizers.cpp)
target_link_libraries(pack_assets PRIVATE asset_packer)
