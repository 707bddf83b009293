# One folder of src/ as a library: its sources, its headers, and the folders it may use.
function(sorvane_folder name)
    file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${name}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
    add_library(${name} STATIC ${sources})
    target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src/${name})
    target_link_libraries(${name} PUBLIC ${ARGN} PRIVATE warnings)
endfunction()
