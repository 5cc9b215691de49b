# Compiles all files of resources/ into a target, where quor::loadResource finds them by their names in that folder. The
# PNG files of icons come from the build.
#   varneth_resources(framework)
function(varneth_resources target)
  set(folder ${CMAKE_SOURCE_DIR}/resources)
  file(GLOB_RECURSE names CONFIGURE_DEPENDS RELATIVE ${folder} ${folder}/*)
  varneth_draw_icons(drawn)
  list(APPEND names ${drawn})
  list(SORT names) # they are found by bisection
  set(files "")
  set(contents "")
  set(table "")
  set(number 0)
  foreach(name IN LISTS names)
    set(file ${folder}/${name})
    if(name MATCHES "^png/")
      set(file ${CMAKE_BINARY_DIR}/resources/${name})
    endif()
    list(APPEND files ${file})
    string(APPEND contents "name_${number}: .string \"${name}\"\ncontent_${number}: .incbin \"${file}\"\nend_${number}: .byte 0\n")
    string(APPEND table ".quad name_${number}, content_${number}, end_${number}\n")
    math(EXPR number "${number} + 1")
  endforeach()
  set(source ${CMAKE_BINARY_DIR}/resources.S)
  file(CONFIGURE OUTPUT ${source} @ONLY CONTENT [[
.section .rodata
@contents@
.section .data.rel.ro, "aw"
.balign 8
.globl varneth_resources, varneth_resources_end
.hidden varneth_resources, varneth_resources_end
varneth_resources:
@table@varneth_resources_end:
.section .note.GNU-stack, ""
]])
  set_source_files_properties(${source} PROPERTIES OBJECT_DEPENDS "${files}")
  target_sources(${target} PRIVATE ${source})
endfunction()
