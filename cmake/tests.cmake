# A test program is made of the sources in one directory of tests/ and below it. CTest runs each of its suites as one
# process, found by asking the program itself, so that a new test needs no build edit.
#   varneth_tests(framework LIBRARIES framework)              framework_tests, with tests named framework.SUITE
#   varneth_tests(features/units WINDOWS LIBRARIES features)  features_units_tests, features.units.SUITE
# WINDOWS gives each process a display server and a window manager of its own, and the tests the WindowTest fixture.
find_package(GTest REQUIRED)
pkg_check_modules(xtst REQUIRED IMPORTED_TARGET xtst)

set(support ${CMAKE_SOURCE_DIR}/tests/support)

add_library(test_main STATIC ${support}/main.cpp)
target_include_directories(test_main PUBLIC ${CMAKE_SOURCE_DIR}/tests ${support}/printers
  PRIVATE ${CMAKE_SOURCE_DIR}/src)
target_link_libraries(test_main PUBLIC GTest::gtest GTest::gmock)

add_library(test_ui_thread STATIC ${support}/ui_thread.cpp ${support}/printers/printers.cpp)
target_include_directories(test_ui_thread PRIVATE ${CMAKE_SOURCE_DIR}/src)
target_link_libraries(test_ui_thread PUBLIC test_main wx_base PRIVATE platform)

add_library(test_inputs STATIC ${support}/damaged_input.cpp)
target_link_libraries(test_inputs PUBLIC framework test_ui_thread)

add_library(test_windows STATIC ${support}/another_program.cpp ${support}/held_key.cpp ${support}/modal_dialog_test.cpp
  ${support}/window_test.cpp)
target_link_libraries(test_windows PUBLIC widgets test_inputs PkgConfig::gtk__3_0 PkgConfig::x11 PkgConfig::xtst)

add_library(test_setups STATIC ${support}/edit_checks.cpp)
target_link_libraries(test_setups PUBLIC setup test_ui_thread)

# Few machines have a locale with decimal commas, so the tests bring their own.
set(comma_locale ${CMAKE_BINARY_DIR}/locales/de_DE.UTF-8)
add_custom_command(OUTPUT ${comma_locale}/LC_NUMERIC
  COMMAND ${CMAKE_COMMAND} -E make_directory ${CMAKE_BINARY_DIR}/locales
  COMMAND localedef --no-archive -i de_DE -f UTF-8 ${comma_locale}
  COMMENT "Making a locale with decimal commas")
add_custom_target(comma_locale DEPENDS ${comma_locale}/LC_NUMERIC)
add_dependencies(test_main comma_locale)

function(varneth_tests directory)
  cmake_parse_arguments(arg "WINDOWS" "" "LIBRARIES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${directory}/*.cpp)
  if(NOT sources)
    return()
  endif()
  string(REPLACE / _ program ${directory}_tests)
  string(REPLACE / . prefix ${directory})
  string(REGEX REPLACE "/.*" "" folder ${directory})
  set(labels ${folder} ${directory})
  list(REMOVE_DUPLICATES labels)
  add_executable(${program} ${sources})
  varneth_precompile(${program} ${folder} TESTS)
  target_link_libraries(${program} PRIVATE ${arg_LIBRARIES} $<IF:$<BOOL:${arg_WINDOWS}>,test_windows,test_main>)
  set(suites ${CMAKE_BINARY_DIR}/tests/${program}.cmake)
  file(CONFIGURE OUTPUT ${suites} @ONLY CONTENT [[
set(program "@CMAKE_BINARY_DIR@/bin/@program@")
set(prefix "@prefix@")
set(labels "@labels@")
set(windows "@arg_WINDOWS@")
set(support "@CMAKE_SOURCE_DIR@/tests/support")
set(locales "@CMAKE_BINARY_DIR@/locales")
include("@CMAKE_SOURCE_DIR@/cmake/list_suites.cmake")
]])
  set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${suites})
endfunction()
