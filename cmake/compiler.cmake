# How everything of ours is compiled. What comes from elsewhere (googletest, zlib) keeps its
# own flags.
if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE RelWithDebInfo)
endif()
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# One compiler takes up to 450 MB, and Ninja starts more of them than there are processors. Where /proc isn't mounted,
# nobody knows the memory.
cmake_host_system_information(RESULT memory QUERY TOTAL_PHYSICAL_MEMORY)
if(memory)
    math(EXPR compilers "${memory} / 450")
    if(compilers EQUAL 0)
        set(compilers 1)
    endif()
    set_property(GLOBAL PROPERTY JOB_POOLS compilers=${compilers})
    set(CMAKE_JOB_POOL_COMPILE compilers)
endif()

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
    set(CMAKE_C_COMPILER_LAUNCHER ${CCACHE})
endif()

if(SORVANE_SANITIZE)
    add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer)
    add_link_options(-fsanitize=address,undefined)
    # The library checks its indices itself. One past the end of a span is nothing that the sanitizers see.
    add_compile_definitions(_GLIBCXX_ASSERTIONS)
endif()

# 64-bit times and file sizes also where `long` has 32 bits.
add_compile_definitions(_FILE_OFFSET_BITS=64 _TIME_BITS=64)

add_library(warnings INTERFACE)
# g++ 12 sees overlapping copies where there are none.
target_compile_options(warnings INTERFACE -Wall -Wextra -Wpedantic -Wshadow -Wconversion -Wsign-conversion
                                          -Wold-style-cast -Wnon-virtual-dtor -Wimplicit-fallthrough -Wno-restrict)
if(SORVANE_SANITIZE)
    # Nor does it follow the sanitizers' own code.
    target_compile_options(warnings INTERFACE -Wno-maybe-uninitialized -Wno-array-bounds)
endif()
if(DEFINED ENV{CI})
    # Functions and lines are all that a failed test tells of, and the rest takes a third of the time.
    add_compile_options(-g1)
    target_compile_options(warnings INTERFACE -Werror)
endif()
