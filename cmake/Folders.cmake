# Makes a library of each source folder, and lets it include only the headers of the folders that it uses.
#
# Includes are written from the root ("foundation/core/Event.h"). Each folder has a "door": an include
# directory that contains only a link to that folder. A target gets the doors of the folders that it uses, so
# any other include doesn't compile.

# g++ 12 wrongly reports overlapping copies (-Wrestrict) in plain string concatenation.
set(WARNINGS -Wall -Wextra -Wsuggest-override $<$<CXX_COMPILER_ID:GNU>:-Wno-restrict>)
if(TOGETHER AND CMAKE_CXX_COMPILER_ID STREQUAL GNU)
  # In a unity build, source files are included like headers, in which this warning applies to private types.
  list(APPEND WARNINGS -Wno-subobject-linkage)
endif()
# Without the address sanitizer, g++ also wrongly reports accesses out of bounds.
if(NOT SANITIZERS MATCHES address AND CMAKE_CXX_COMPILER_ID STREQUAL GNU)
  list(APPEND WARNINGS -Wno-stringop-overflow -Wno-array-bounds)
endif()

# Precompiled once for each target, because nearly every file includes them.
set(STANDARD_HEADERS <algorithm> <atomic> <cmath> <functional> <map> <memory> <mutex> <optional>
  <string> <string_view> <utility> <vector>)

# Sets OUT to the include directory that contains only FOLDER.
function(folder_door out folder)
  if(NOT IS_DIRECTORY ${CMAKE_SOURCE_DIR}/${folder})
    message(FATAL_ERROR "There is no folder \"${folder}\".")
  endif()
  string(REPLACE "/" "_" flat ${folder})
  set(door ${CMAKE_BINARY_DIR}/doors/${flat})
  cmake_path(GET folder PARENT_PATH parent)
  file(MAKE_DIRECTORY ${door}/${parent})
  if(NOT EXISTS ${door}/${folder})
    file(CREATE_LINK ${CMAKE_SOURCE_DIR}/${folder} ${door}/${folder} SYMBOLIC)
  endif()
  set(${out} ${door} PARENT_SCOPE)
endfunction()

# Sets OUT to the target of FOLDER. Fails if FOLDER is declared further down, and so belongs to a higher layer.
function(folder_target out folder)
  string(REPLACE "/" "_" target ${folder})
  if(NOT TARGET ${target})
    message(FATAL_ERROR "No folder \"${folder}\" is declared before this line.")
  endif()
  set(${out} ${target} PARENT_SCOPE)
endfunction()

# Links TARGET with the named folders and with all folders that these use. CMake doesn't pass on object files
# through dependencies, so the complete list is collected here.
function(use_folders target)
  set(pending ${ARGN})
  set(seen)
  while(pending)
    list(POP_FRONT pending folder)
    if(folder IN_LIST seen)
      continue()
    endif()
    list(APPEND seen ${folder})
    folder_target(library ${folder})
    get_target_property(uses ${library} FOLDER_USES)
    if(uses)
      list(APPEND pending ${uses})
    endif()
    target_link_libraries(${target} PRIVATE ${library})
  endwhile()
  target_compile_options(${target} PRIVATE $<$<COMPILE_LANGUAGE:CXX>:${WARNINGS}>)
endfunction()

function(folder_library folder library type)
  cmake_parse_arguments(ARG "" "" "USES;PACKAGES;ARCHIVES;SOURCES" ${ARGN})
  add_library(${library} ${type} ${ARG_SOURCES})
  folder_door(door ${folder})
  target_include_directories(${library} PUBLIC ${door})
  target_compile_options(${library} PRIVATE $<$<COMPILE_LANGUAGE:CXX>:${WARNINGS}>)
  target_precompile_headers(${library} PRIVATE ${STANDARD_HEADERS})
  target_link_libraries(${library} PUBLIC Threads::Threads ${CMAKE_DL_LIBS})
  foreach(use ${ARG_USES})
    folder_target(used ${use})
    target_include_directories(${library}
      PRIVATE $<TARGET_PROPERTY:${used},INTERFACE_INCLUDE_DIRECTORIES>)
    add_dependencies(${library} ${used})
  endforeach()
  foreach(package ${ARG_PACKAGES})
    pkg_check_modules(${package} REQUIRED IMPORTED_TARGET GLOBAL ${package})
    target_link_libraries(${library} PUBLIC PkgConfig::${package})
  endforeach()
  foreach(archive ${ARG_ARCHIVES})
    target_link_libraries(${library} PUBLIC -l:lib${archive}.a)
    target_link_options(${library} PUBLIC LINKER:--exclude-libs,lib${archive}.a)
    find_library(archive_${archive} lib${archive}.a REQUIRED)
    # After an update of the library, everything that contains it must be linked again.
    set_property(TARGET ${library} APPEND PROPERTY INTERFACE_LINK_DEPENDS ${archive_${archive}})
  endforeach()
  set_target_properties(${library} PROPERTIES FOLDER_USES "${ARG_USES}")
  set_property(GLOBAL APPEND PROPERTY FOLDERS ${folder}) # tests/ adds a test program for each
endfunction()

# folder(NAME USES folders... PACKAGES pkg-config names... ARCHIVES library names...)
#
# The plug-ins and programs contain the libraries of ARCHIVES and hide their functions. They therefore work
# where these libraries aren't installed, and in hosts that export the functions of another version.
function(folder name)
  cmake_parse_arguments(ARG "" "" "USES;PACKAGES;ARCHIVES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${name}/*.cpp)
  # Each class that is registered with the object factory has a flag, which plug-ins export. Its class must
  # therefore have default visibility; the export list (builds/Exports.map) hides everything else.
  foreach(source ${sources})
    file(STRINGS ${source} registrations REGEX "TStaticFactory<")
    if(registrations)
      set_source_files_properties(${source} PROPERTIES
        COMPILE_OPTIONS "-fvisibility=default;-fno-visibility-inlines-hidden"
        SKIP_PRECOMPILE_HEADERS ON) # clang rejects precompiled headers with a different visibility
    endif()
  endforeach()
  folder_library(${name} ${name} OBJECT SOURCES ${sources} USES ${ARG_USES}
    PACKAGES ${ARG_PACKAGES} ARCHIVES ${ARG_ARCHIVES})
  set_target_properties(${name} PROPERTIES UNITY_BUILD ${TOGETHER})
endfunction()

# platform/ is a shared library, because all plug-ins in a process share one set of windows, timers and
# registry keys. Its streaming base classes are linked into each module, because they count that module's
# objects.
function(platform_folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/platform/*.cpp)
  set(streaming ${sources})
  list(FILTER streaming INCLUDE REGEX "/platform/streaming/")
  list(FILTER sources EXCLUDE REGEX "/platform/streaming/")
  folder_library(platform platform SHARED SOURCES ${sources}
    PACKAGES x11 xext xi xcb xrender xrandr freetype2 fontconfig pixman-1 libpng egl gl glu)
  # The library is never unloaded, because threads that are still ending may call it.
  target_link_options(platform PRIVATE LINKER:-z,nodelete)
  target_compile_definitions(platform PRIVATE PLATFORM_BUILD)
  folder_library(platform/streaming platform_streaming OBJECT SOURCES ${streaming} USES platform)
endfunction()
