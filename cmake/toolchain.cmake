# How everything is compiled: warnings are errors for developers, compiled files are shared between work trees.

if(NOT CMAKE_CXX_COMPILER_ID STREQUAL Clang)
  message(FATAL_ERROR "Varneth is built with Clang. Configure it through a preset: cmake --fresh --preset dev")
endif()

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/tools/cached_compile)
endif()

find_program(LLD ld.lld-19)
if(LLD AND NOT CMAKE_BUILD_TYPE STREQUAL Release)
  add_link_options(-fuse-ld=lld)
endif()

add_compile_options(-Wall -Wextra $<$<NOT:$<CONFIG:Release>>:-Werror> -Wno-missing-designated-field-initializers $<$<COMPILE_LANGUAGE:CXX>:-Woverloaded-virtual>)
# The standard library's stable_sort calls a function that it declares deprecated itself.
add_compile_options(-Wno-deprecated-declarations)
# Programs are compiled as their libraries are, or they couldn't share precompiled headers.
set(CMAKE_CXX_COMPILE_OPTIONS_PIE -fPIC)

set(VARNETH_SANITIZE "" CACHE STRING "Sanitizers to build with, such as address,undefined or thread")
if(VARNETH_SANITIZE)
  # Checks of "vptr" would need the type of wxApp, which the toolkit's base library hasn't.
  add_compile_options(-fsanitize=${VARNETH_SANITIZE} -fno-sanitize=vptr -fno-omit-frame-pointer)
  add_link_options(-fsanitize=${VARNETH_SANITIZE})
endif()
