# One static library for each folder under src/, made of all sources in it.
#   varneth_folder(framework USES platform LIBRARIES wx_base)
# USES names the folders that it builds on; what those use comes along. It may include no others. LIBRARIES names what it
# links of the distribution.
function(varneth_folder name)
  cmake_parse_arguments(arg "" "" "USES;LIBRARIES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp)
  if(sources)
    add_library(${name} STATIC ${sources})
    varneth_group_sources(${name} ${sources})
    varneth_precompile(${name} ${name})
    set(scope PUBLIC)
  else()
    add_library(${name} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_include_directories(${name} ${scope} ${CMAKE_SOURCE_DIR}/src)
  # The store is reached through its C interface.
  list(TRANSFORM arg_USES REPLACE "^store$" velmora5 OUTPUT_VARIABLE targets)
  target_link_libraries(${name} ${scope} ${targets} ${arg_LIBRARIES} Threads::Threads)
  varneth_may_include(${name} ${arg_USES})
endfunction()

# Notes in the target's property VARNETH_USES whose headers it may include: of these folders, and of all that they use.
function(varneth_may_include target)
  set(all ${ARGN})
  foreach(folder IN LISTS ARGN)
    get_property(further TARGET ${folder} PROPERTY VARNETH_USES)
    list(APPEND all ${further})
  endforeach()
  list(REMOVE_DUPLICATES all)
  set_property(TARGET ${target} PROPERTY VARNETH_USES ${all})
endfunction()

# Most of the compiler's time goes into reading the same headers again. So the release compiles the sources of each
# directory as one, and developers compile them one by one, for the cache. tools/check_groups tells whether they fit.
option(VARNETH_GROUPS "Compile the sources of each directory together" OFF)
function(varneth_group_sources target)
  if(NOT VARNETH_GROUPS)
    return()
  endif()
  set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
  foreach(source IN LISTS ARGN)
    cmake_path(GET source PARENT_PATH directory)
    cmake_path(RELATIVE_PATH directory BASE_DIRECTORY ${CMAKE_SOURCE_DIR}/src)
    string(MAKE_C_IDENTIFIER ${directory} group)
    set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${group})
  endforeach()
endfunction()
