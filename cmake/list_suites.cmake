# Read by CTest: adds the tests of one program, a process for each suite. Each runs twice, since what a program reads
# and writes must not depend on the user's locale: in the C locale, and as NAME.comma in one with decimal commas.
if(NOT EXISTS ${program})
  add_test("${prefix}.not_built" false)
  set_tests_properties("${prefix}.not_built" PROPERTIES LABELS "${labels}")
  return()
endif()
execute_process(COMMAND ${program} --gtest_list_tests OUTPUT_VARIABLE listed RESULT_VARIABLE failed)
if(failed)
  add_test("${prefix}.cannot_list" ${program} --gtest_list_tests)
  set_tests_properties("${prefix}.cannot_list" PROPERTIES LABELS "${labels}")
  return()
endif()

set(environment GDK_BACKEND=x11 NO_AT_BRIDGE=1 GSETTINGS_BACKEND=memory UBSAN_OPTIONS=print_stacktrace=1:halt_on_error=1
  LSAN_OPTIONS=suppressions=${support}/leaks_of_libraries)
if(NOT DEFINED ENV{TMPDIR}) # /tmp may lie in memory, where there is no wastebasket
  list(APPEND environment TMPDIR=/var/tmp)
endif()
set(runner)
if(windows)
  set(runner ${support}/with_window_manager)
  list(APPEND environment ASAN_OPTIONS=detect_leaks=0) # GTK leaks
endif()

string(REGEX MATCHALL "(^|\n)[A-Za-z0-9_/]+\\." suites "${listed}")
foreach(suite IN LISTS suites)
  string(REGEX REPLACE "[\n.]" "" suite "${suite}")
  set(test "${prefix}.${suite}")
  set(command ${runner} ${program} --gtest_filter=${suite}.* --gtest_brief=1)
  add_test("${test}" ${command})
  add_test("${test}.comma" ${command})
  set(screen)
  set(theme)
  if(test MATCHES "[.]WindowWalks$") # a laptop's screen, and both themes
    set(screen SCREEN=1280x720)
    set(theme VARNETH_LIGHT=1)
  endif()
  set(patience 300)
  if(test MATCHES "^(app|checks|exchange)[.]|Walks$") # they go through all displays, or take many steps
    set(patience 900)
  endif()
  set_tests_properties("${test}" PROPERTIES LABELS "${labels}" TIMEOUT ${patience} ENVIRONMENT "${environment};${screen};LC_ALL=C")
  set_tests_properties("${test}.comma" PROPERTIES LABELS "${labels};comma" TIMEOUT ${patience}
    ENVIRONMENT "${environment};${screen};${theme};LC_ALL=de_DE.UTF-8;LOCPATH=${locales}")
endforeach()
