# The distribution's libraries, each as one target.

find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(GIF 5 REQUIRED)
find_package(Boost 1.74 REQUIRED)

function(varneth_wx_library name libraries)
  execute_process(COMMAND wx-config --cxxflags OUTPUT_VARIABLE flags OUTPUT_STRIP_TRAILING_WHITESPACE COMMAND_ERROR_IS_FATAL ANY)
  execute_process(COMMAND wx-config --libs ${libraries} OUTPUT_VARIABLE links OUTPUT_STRIP_TRAILING_WHITESPACE COMMAND_ERROR_IS_FATAL ANY)
  separate_arguments(flags UNIX_COMMAND "${flags}")
  separate_arguments(links UNIX_COMMAND "${links}")
  set(folders ${flags})
  list(FILTER folders INCLUDE REGEX "^-I")
  list(TRANSFORM folders REPLACE "^-I" "")
  list(FILTER flags EXCLUDE REGEX "^-I")
  add_library(${name} INTERFACE)
  target_include_directories(${name} SYSTEM INTERFACE ${folders})
  target_compile_options(${name} INTERFACE ${flags})
  target_compile_definitions(${name} INTERFACE wxNO_IMPLICIT_WXSTRING_ENCODING)
  target_link_libraries(${name} INTERFACE ${links})
endfunction()

varneth_wx_library(wx_base base,xml,net)
varneth_wx_library(wx_windows std,aui,richtext,stc,xml,html,propgrid)

foreach(library IN ITEMS sqlite3 libagg freetype2 fontconfig zlib minizip liblzma libpng libxxhash nettle libusb-1.0 libudev libcurl gio-2.0 gio-unix-2.0 gtk+-3.0 x11)
  string(MAKE_C_IDENTIFIER ${library} target)
  pkg_check_modules(${target} REQUIRED IMPORTED_TARGET ${library})
endforeach()

# The part of AGG that reads fonts has no package file.
find_library(AGG_FONTS aggfontfreetype_pic REQUIRED)
add_library(agg_fonts INTERFACE)
target_link_libraries(agg_fonts INTERFACE ${AGG_FONTS} PkgConfig::libagg PkgConfig::freetype2)
