# How everything is compiled: warnings are errors for developers, compiled files are shared between work trees.

find_program(CCACHE ccache)
if(CCACHE)
  set(launcher ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${launcher})
  set(CMAKE_CXX_COMPILER_LAUNCHER ${launcher})
endif()

find_program(MOLD mold)
if(MOLD AND NOT CMAKE_BUILD_TYPE STREQUAL Release)
  # Now and then it places the data that are read-only after relocation so that the program can't start.
  add_link_options(-fuse-ld=mold -Wl,-z,norelro)
endif()

add_compile_options(-Wall -Wextra $<$<NOT:$<CONFIG:Release>>:-Werror> -Wno-psabi $<$<COMPILE_LANGUAGE:CXX>:-Woverloaded-virtual>)
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
  # Optimising, it takes joined std::strings for overlapping copies (GCC bug 105651), moved ones for unset, and
  # an array of the drawing library for one that is used after its end.
  add_compile_options("$<$<CONFIG:Release>:-Wno-restrict;-Wno-maybe-uninitialized;-Wno-use-after-free>")
endif()

set(VARNETH_SANITIZE "" CACHE STRING "Sanitizers to build with, such as address,undefined or thread")
if(VARNETH_SANITIZE)
  # Checks of "vptr" would need the type of wxApp, which the toolkit's base library hasn't.
  add_compile_options(-fsanitize=${VARNETH_SANITIZE} -fno-sanitize=vptr -fno-omit-frame-pointer
    -Wno-maybe-uninitialized)
  add_link_options(-fsanitize=${VARNETH_SANITIZE})
endif()
