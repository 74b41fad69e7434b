# The folders of the house as object libraries.
#
# Includes are written from the root ("foundation/core/Event.h"). Each folder is
# reachable through a directory of its own that holds nothing but a link to it,
# and a target gets only the directories of what it uses: an include of anything
# else does not compile.

# g++ 12 sees overlapping copies in plain string concatenation that are not there.
set(WARNINGS -Wall -Wextra -Wsuggest-override $<$<CXX_COMPILER_ID:GNU>:-Wno-restrict>)
if(TOGETHER AND CMAKE_CXX_COMPILER_ID STREQUAL GNU)
  list(APPEND WARNINGS -Wno-subobject-linkage) # what is private to a source counts as a header's
endif()
# Without the address sanitizer it also sees accesses out of bounds that are not there.
if(NOT SANITIZERS MATCHES address AND CMAKE_CXX_COMPILER_ID STREQUAL GNU)
  list(APPEND WARNINGS -Wno-stringop-overflow -Wno-array-bounds)
endif()

# What nearly every file includes, parsed once for each target.
set(STANDARD_HEADERS <algorithm> <atomic> <cmath> <functional> <map> <memory> <mutex> <optional>
  <string> <string_view> <utility> <vector>)

# The include directory through which FOLDER, and only it, is reachable.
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

# The target of FOLDER, which has one from its line on: the order of the layers binds.
function(folder_target out folder)
  string(REPLACE "/" "_" target ${folder})
  if(NOT TARGET ${target})
    message(FATAL_ERROR "No folder \"${folder}\" is declared before this line.")
  endif()
  set(${out} ${target} PARENT_SCOPE)
endfunction()

# Links TARGET with the named folders and all that those use. Object files do not
# travel along with CMake's dependencies, so the whole list is collected here.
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
  cmake_parse_arguments(ARG "" "" "USES;PACKAGES;SOURCES" ${ARGN})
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
  set_target_properties(${library} PROPERTIES FOLDER_USES "${ARG_USES}")
  set_property(GLOBAL APPEND PROPERTY FOLDERS ${folder}) # for tests/
endfunction()

# folder(NAME USES folders... PACKAGES pkg-config names...)
function(folder name)
  cmake_parse_arguments(ARG "" "" "USES;PACKAGES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${name}/*.cpp)
  # The flags of registered classes are seen from outside a plug-in, which hidden classes would
  # prevent; its export list hides everything else.
  foreach(source ${sources})
    file(STRINGS ${source} registrations REGEX "TStaticFactory<")
    if(registrations)
      set_source_files_properties(${source} PROPERTIES
        COMPILE_OPTIONS "-fvisibility=default;-fno-visibility-inlines-hidden"
        SKIP_PRECOMPILE_HEADERS ON) # clang wants the same visibility there
    endif()
  endforeach()
  folder_library(${name} ${name} OBJECT SOURCES ${sources} USES ${ARG_USES} PACKAGES ${ARG_PACKAGES})
  set_target_properties(${name} PROPERTIES UNITY_BUILD ${TOGETHER})
endfunction()

# platform/ is the one shared library: the windows, timers and the registry of a
# process exist once, however many plug-ins it loads. Its streaming base classes
# count the objects of one module and are linked into each.
function(platform_folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/platform/*.cpp)
  set(streaming ${sources})
  list(FILTER streaming INCLUDE REGEX "/platform/streaming/")
  list(FILTER sources EXCLUDE REGEX "/platform/streaming/")
  folder_library(platform platform SHARED SOURCES ${sources}
    PACKAGES x11 xext xcb xrender xrandr freetype2 fontconfig pixman-1 libpng egl gl glu)
  # Threads that end later still call into it.
  target_link_options(platform PRIVATE LINKER:-z,nodelete)
  target_compile_definitions(platform PRIVATE PLATFORM_BUILD)
  folder_library(platform/streaming platform_streaming OBJECT SOURCES ${streaming} USES platform)
endfunction()

# The formula lexer and parser are generated from their grammar at each build.
function(formula_grammar)
  set(grammar ${CMAKE_SOURCE_DIR}/SkinEngine/Formula/Formula.g)
  set(out ${CMAKE_BINARY_DIR}/generated/SkinEngine/Formula)
  set(generated ${out}/FormulaLexer.c ${out}/FormulaParser.c)
  add_custom_command(OUTPUT ${generated} ${out}/FormulaLexer.h ${out}/FormulaParser.h
    COMMAND ${CMAKE_COMMAND} -E make_directory ${out}
    COMMAND sh -c "antlr3 -fo \"$1\" \"$2\" 2> \"$1/antlr.log\" || { cat \"$1/antlr.log\"; exit 1; }"
      antlr3 ${out} ${grammar}
    DEPENDS ${grammar} VERBATIM)
  add_library(SkinEngine_Formula OBJECT ${generated})
  target_include_directories(SkinEngine_Formula PUBLIC ${CMAKE_BINARY_DIR}/generated)
  target_link_libraries(SkinEngine_Formula PUBLIC antlr3c)
  target_compile_options(SkinEngine_Formula PRIVATE -w)
endfunction()
