# cmake --install: the program and what makes the desktop know it and its setups.
include(GNUInstallDirs)

set_target_properties(varneth PROPERTIES INSTALL_RPATH "$ORIGIN/../${CMAKE_INSTALL_LIBDIR}")
install(TARGETS varneth velmora5)
install(FILES ${CMAKE_SOURCE_DIR}/src/store/velmora5.h TYPE INCLUDE)
install(FILES ${CMAKE_SOURCE_DIR}/packaging/varneth.desktop DESTINATION ${CMAKE_INSTALL_DATADIR}/applications)
install(FILES ${CMAKE_SOURCE_DIR}/packaging/varneth.xml DESTINATION ${CMAKE_INSTALL_DATADIR}/mime/packages)
install(FILES ${CMAKE_SOURCE_DIR}/resources/icons/IDI_MAIN.svg
  DESTINATION ${CMAKE_INSTALL_DATADIR}/icons/hicolor/scalable/apps RENAME varneth.svg)
install(FILES ${CMAKE_SOURCE_DIR}/packaging/60-varneth-displays.rules DESTINATION lib/udev/rules.d)
foreach(folder IN ITEMS help licenses)
  install(DIRECTORY ${CMAKE_SOURCE_DIR}/packaging/${folder} DESTINATION share/varneth)
  file(COPY ${CMAKE_SOURCE_DIR}/packaging/${folder} DESTINATION ${CMAKE_BINARY_DIR}/bin) # for a program that isn't installed
endforeach()

# A desktop finds programs and file types through indexes. Packages being made (DESTDIR) leave those to their installation.
install(CODE [[
if(NOT DEFINED ENV{DESTDIR})
  find_program(update_mime update-mime-database)
  find_program(update_desktop update-desktop-database)
  if(update_mime AND update_desktop)
    execute_process(COMMAND ${update_mime} ${CMAKE_INSTALL_PREFIX}/share/mime ERROR_QUIET)
    execute_process(COMMAND ${update_desktop} ${CMAKE_INSTALL_PREFIX}/share/applications)
  endif()
endif()
]])
