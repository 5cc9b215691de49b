# One test program for each top folder, made of tests/<folder>/**_test.cpp. CTest runs each of its suites as one
# process, found by asking the program itself, so that a new test needs no build edit.
#   varneth_tests(framework WINDOWS)
# WINDOWS gives each process a display server and a window manager of its own, and the tests the WindowTest fixture.
add_library(test_main STATIC ${CMAKE_SOURCE_DIR}/tests/support/main.cpp)
target_include_directories(test_main PUBLIC ${CMAKE_SOURCE_DIR}/tests)
target_link_libraries(test_main PUBLIC GTest::gtest GTest::gmock)

add_library(test_ui_thread STATIC ${CMAKE_SOURCE_DIR}/tests/support/ui_thread.cpp)
target_link_libraries(test_ui_thread PUBLIC test_main wx_base)

add_library(test_windows STATIC ${CMAKE_SOURCE_DIR}/tests/support/window_test.cpp)
target_link_libraries(test_windows PUBLIC widgets test_ui_thread PkgConfig::gtk__3_0 PkgConfig::x11 PkgConfig::xtst)

# Few machines have a locale with decimal commas, so the tests bring their own.
set(comma_locale ${CMAKE_BINARY_DIR}/locales/de_DE.UTF-8)
add_custom_command(OUTPUT ${comma_locale}/LC_NUMERIC
  COMMAND ${CMAKE_COMMAND} -E make_directory ${CMAKE_BINARY_DIR}/locales
  COMMAND localedef --no-archive -i de_DE -f UTF-8 ${comma_locale}
  COMMENT "Making a locale with decimal commas")
add_custom_target(comma_locale DEPENDS ${comma_locale}/LC_NUMERIC)
add_dependencies(test_main comma_locale)

function(varneth_tests folder)
  cmake_parse_arguments(arg "WINDOWS" "" "LIBRARIES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp)
  if(NOT sources)
    return()
  endif()
  set(program ${folder}_tests)
  add_executable(${program} ${sources})
  target_link_libraries(${program} PRIVATE ${arg_LIBRARIES} $<IF:$<BOOL:${arg_WINDOWS}>,test_windows,test_main>)
  set(suites ${CMAKE_BINARY_DIR}/tests/${program}.cmake)
  file(CONFIGURE OUTPUT ${suites} @ONLY CONTENT [[
set(program "@CMAKE_BINARY_DIR@/bin/@program@")
set(folder "@folder@")
set(windows "@arg_WINDOWS@")
set(support "@CMAKE_SOURCE_DIR@/tests/support")
set(locales "@CMAKE_BINARY_DIR@/locales")
include("@CMAKE_SOURCE_DIR@/cmake/list_suites.cmake")
]])
  set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${suites})
endfunction()
