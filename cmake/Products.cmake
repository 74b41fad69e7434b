# product(NAME DATA_FOLDER sources...) builds the plug-in NAME.so from these sources and the shared code. Next
# to it, the folder "NAME data" gets the content of DATA_FOLDER and the files that the build generates for it.
function(product name data)
  set(exports ${CMAKE_CURRENT_SOURCE_DIR}/Exports.map)
  add_library(${name} MODULE ${ARGN} ${CMAKE_CURRENT_SOURCE_DIR}/StandardError.cpp)
  set_target_properties(${name} PROPERTIES PREFIX "" LINK_DEPENDS ${exports})
  use_folders(${name} dxwrapper plugingui)
  folder_door(door builds)
  target_include_directories(${name} PRIVATE ${door})
  # Several plug-ins may run in one process. Each must use only its own functions and static variables.
  # "LINKER:" would split the path at its commas, so this option is passed with "-Xlinker".
  target_link_options(${name} PRIVATE "SHELL:-Xlinker \"--version-script=${exports}\"" LINKER:-Bsymbolic)
  # dxwrapper/LastRelease.cpp decides when static variables are destroyed.
  target_link_options(${name} PRIVATE LINKER:--wrap=__cxa_atexit)
  # StandardError.cpp defines the variable that the library Expat uses.
  target_link_options(${name} PRIVATE LINKER:--wrap=stderr)
  # Reports missing definitions when linking, rather than when a host loads the plug-in. With clang's
  # sanitizers some are always missing, because the program provides them.
  if(NOT SANITIZERS OR NOT CMAKE_CXX_COMPILER_ID MATCHES Clang)
    target_link_options(${name} PRIVATE LINKER:--no-undefined)
  endif()

  set(folder "${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/${name} data")
  set(source ${CMAKE_CURRENT_SOURCE_DIR}/${data})
  set(made ${CMAKE_CURRENT_BINARY_DIR}/${data})
  file(MAKE_DIRECTORY ${made})
  file(GLOB_RECURSE files CONFIGURE_DEPENDS ${source}/*)
  get_property(made_files DIRECTORY PROPERTY ${data})
  # The list of files is a dependency, too. Otherwise nothing would be copied after a file has been deleted,
  # or added with an old date.
  file(CONFIGURE OUTPUT ${name}.files CONTENT "${files}" @ONLY)
  add_custom_command(OUTPUT ${name}.stamp VERBATIM DEPENDS ${files} ${made_files} ${name}.files
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${folder}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${made} ${folder}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${source} ${folder}
    # Each plug-in contains these libraries, and must therefore come with their licences.
    COMMAND ${CMAKE_COMMAND} -E make_directory ${folder}/Legal
    COMMAND ${CMAKE_COMMAND} -E copy /usr/share/doc/libexpat1-dev/copyright ${folder}/Legal/Expat.txt
    COMMAND ${CMAKE_COMMAND} -E copy /usr/share/doc/libpugixml-dev/copyright ${folder}/Legal/pugixml.txt
    COMMAND ${CMAKE_COMMAND} -E touch ${name}.stamp)
  add_custom_target(${name}_data DEPENDS ${name}.stamp)
  add_dependencies(${name} ${name}_data)
  add_dependencies(products ${name})
endfunction()
add_custom_target(products)

# made_data(FOLDER files...) declares files that the build generates for the data folder FOLDER. They must be
# generated in ${CMAKE_CURRENT_BINARY_DIR}/FOLDER.
function(made_data folder)
  list(TRANSFORM ARGN PREPEND ${CMAKE_CURRENT_BINARY_DIR}/${folder}/)
  set_property(DIRECTORY APPEND PROPERTY ${folder} ${ARGN})
endfunction()
