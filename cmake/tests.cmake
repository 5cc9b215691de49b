# One test program for each top folder, made of tests/<folder>/**_test.cpp. CTest runs each of its suites as one
# process, found by asking the program itself, so that a new test needs no build edit.
#   varneth_tests(framework WINDOWS)
# WINDOWS gives each process a display server of its own.
function(varneth_tests folder)
  cmake_parse_arguments(arg "WINDOWS" "" "LIBRARIES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp)
  if(NOT sources)
    return()
  endif()
  set(program ${folder}_tests)
  add_executable(${program} ${sources} ${CMAKE_SOURCE_DIR}/tests/support/main.cpp)
  target_include_directories(${program} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  target_link_libraries(${program} PRIVATE ${arg_LIBRARIES} GTest::gtest GTest::gmock)
  set(suites ${CMAKE_BINARY_DIR}/tests/${program}.cmake)
  file(CONFIGURE OUTPUT ${suites} @ONLY CONTENT [[
set(program "@CMAKE_BINARY_DIR@/bin/@program@")
set(folder "@folder@")
set(windows "@arg_WINDOWS@")
include("@CMAKE_SOURCE_DIR@/cmake/list_suites.cmake")
]])
  set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${suites})
endfunction()
