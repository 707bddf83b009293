# One folder of src/ as a library: its sources, its headers, and the folders it may use. Those
# behind PRIVATE are for its sources alone: whoever uses the folder doesn't see them.
#
# A folder may stand inside another one. Its library is called as its path, with "_" for "/".
function(sorvane_folder path)
    cmake_parse_arguments(PARSE_ARGV 1 uses "" "" "PRIVATE")
    string(REPLACE "/" "_" name ${path})
    string(REPLACE "/" "_" seen "${uses_UNPARSED_ARGUMENTS}")
    string(REPLACE "/" "_" unseen "${uses_PRIVATE}")
    file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${path}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
    add_library(${name} STATIC ${sources})
    target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src/${path})
    target_link_libraries(${name} PUBLIC ${seen} PRIVATE ${unseen} warnings)
    set_property(GLOBAL APPEND PROPERTY SORVANE_FOLDERS ${path})
endfunction()

# Ends with an error when a folder with sources in it was forgotten, which nobody would see
# before something is missing at the end.
function(sorvane_check_folders)
    get_property(known GLOBAL PROPERTY SORVANE_FOLDERS)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/src ${PROJECT_SOURCE_DIR}/src/*.cpp)
    foreach(source IN LISTS sources)
        get_filename_component(path ${source} DIRECTORY)
        if(NOT path IN_LIST known AND NOT path IN_LIST ARGN)
            message(FATAL_ERROR "src/${source} is built by nobody: src/${path} needs a line in CMakeLists.txt")
        endif()
    endforeach()
endfunction()

# A program that runs on this processor also where everything else is built for another one.
function(sorvane_host_program path)
    cmake_path(GET path FILENAME name)
    add_executable(${name} IMPORTED GLOBAL)
    set_target_properties(${name} PROPERTIES IMPORTED_LOCATION ${SORVANE_HOST_BUILD}/${path})
endfunction()
