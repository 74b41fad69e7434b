# The plug-ins: all that they share, with what makes each the one that it is.

# product(NAME DATA_FOLDER sources...): NAME.so, and beside it "NAME data" with all that lies in
# that folder and what the build makes for it.
function(product name data)
  set(exports ${CMAKE_CURRENT_SOURCE_DIR}/Exports.map)
  add_library(${name} MODULE ${ARGN})
  set_target_properties(${name} PROPERTIES PREFIX "" LINK_DEPENDS ${exports})
  use_folders(${name} dxwrapper plugingui)
  folder_door(door builds)
  target_include_directories(${name} PRIVATE ${door})
  # Several of them share a process: each uses its own functions and statics only.
  target_link_options(${name} PRIVATE LINKER:--version-script=${exports} LINKER:-Bsymbolic)
  # Its statics outlive the program's: dxwrapper/LastRelease.cpp.
  target_link_options(${name} PRIVATE LINKER:--wrap=__cxa_atexit)
  # A definition that is missing shows here, not when a host loads the plug-in. clang leaves what
  # its sanitizers call to the program.
  if(NOT SANITIZERS OR NOT CMAKE_CXX_COMPILER_ID MATCHES Clang)
    target_link_options(${name} PRIVATE LINKER:--no-undefined)
  endif()

  set(folder "${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/${name} data")
  set(source ${CMAKE_CURRENT_SOURCE_DIR}/${data})
  set(made ${CMAKE_CURRENT_BINARY_DIR}/${data})
  file(MAKE_DIRECTORY ${made})
  file(GLOB_RECURSE files CONFIGURE_DEPENDS ${source}/*)
  get_property(made_files DIRECTORY PROPERTY ${data})
  # A file that has gone, or came with an old date, makes nothing newer but this list.
  file(CONFIGURE OUTPUT ${name}.files CONTENT "${files}" @ONLY)
  add_custom_command(OUTPUT ${name}.stamp VERBATIM DEPENDS ${files} ${made_files} ${name}.files
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${folder}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${made} ${folder}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${source} ${folder}
    COMMAND ${CMAKE_COMMAND} -E touch ${name}.stamp)
  add_custom_target(${name}_data DEPENDS ${name}.stamp)
  add_dependencies(${name} ${name}_data)
  add_dependencies(products ${name})
endfunction()
add_custom_target(products)

# made_data(FOLDER files...): the build makes these for a data folder. They lie in its twin in the
# build folder, ${CMAKE_CURRENT_BINARY_DIR}/FOLDER.
function(made_data folder)
  list(TRANSFORM ARGN PREPEND ${CMAKE_CURRENT_BINARY_DIR}/${folder}/)
  set_property(DIRECTORY APPEND PROPERTY ${folder} ${ARGN})
endfunction()
