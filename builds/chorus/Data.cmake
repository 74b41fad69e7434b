# Generates files for the data folder of both choruses: pictures from artwork/, the manual and the font.
find_program(RSVG_CONVERT rsvg-convert REQUIRED)
find_path(INTER_FONTS Inter-Medium.otf PATHS /usr/share/fonts/opentype/inter REQUIRED)
set(artwork ${CMAKE_CURRENT_LIST_DIR}/artwork)
set(folder ${CMAKE_CURRENT_BINARY_DIR}/chorus)
set(made ${folder}/data)
file(MAKE_DIRECTORY ${made}/Skins/default ${made}/Legal)

# Draws SOURCE.svg in its normal state, and once more for each other state: add_picture(next hover) makes
# next.png and next_hover.png. "mouse_mask" makes next_mouse_mask.PNG, whose white parts react to the mouse. Its
# ending has capital letters, because skin authors change the colours of all *.png files with scripts. Without its
# white parts, the control would no longer react.
function(add_picture source)
  foreach(state normal ${ARGN})
    string(REPLACE _normal "" name ${source}_${state})
    set(picture Skins/default/${name}.png)
    string(REPLACE mask.png mask.PNG picture ${picture})
    add_custom_command(OUTPUT ${made}/${picture} VERBATIM
      COMMAND sh ${artwork}/render ${artwork}/${source}.svg ${state} ${made}/${picture}
      DEPENDS ${artwork}/render ${artwork}/${source}.svg ${artwork}/normal.css ${artwork}/${state}.css)
    made_data(chorus/data ${picture})
  endforeach()
endfunction()

# Draws a film strip that shows each value of a knob. artwork/values.awk describes the settings.
function(add_values name)
  list(TRANSFORM ARGN PREPEND -v OUTPUT_VARIABLE settings)
  set(picture Skins/default/${name}.png)
  add_custom_command(OUTPUT ${made}/${picture} VERBATIM
    COMMAND env LC_ALL=C awk ${settings} -f ${artwork}/values.awk > ${folder}/${name}.svg
    COMMAND sh ${artwork}/render ${folder}/${name}.svg normal ${made}/${picture}
    DEPENDS ${artwork}/render ${artwork}/values.awk ${artwork}/normal.css)
  made_data(chorus/data ${picture})
endfunction()

function(copy_file from to)
  add_custom_command(OUTPUT ${made}/${to} DEPENDS ${from} VERBATIM
    COMMAND ${CMAKE_COMMAND} -E copy ${from} ${made}/${to})
  made_data(chorus/data ${to})
endfunction()

foreach(still background changed assigned)
  add_picture(${still})
endforeach()
foreach(button previous preset next undo redo menu power)
  add_picture(${button} hover pushed disabled mouse_mask)
endforeach()
add_picture(knob hover focus pushed disabled mouse_mask)
add_picture(knob_small hover focus pushed disabled mouse_mask)
foreach(shape sine triangle)
  add_picture(${shape} hover focus pushed disabled)
endforeach()
add_values(values size=80 radius=38 width=3 pointer=13,27 from=0)
add_values(values_small size=64 radius=30 width=3 pointer=9.75,18.75 from=0)
add_values(values_middle size=64 radius=30 width=3 pointer=9.75,18.75 from=0.5)

foreach(font Inter-Medium.otf Inter-SemiBold.otf)
  copy_file(${INTER_FONTS}/${font} Skins/default/${font})
endforeach()
copy_file(/usr/share/doc/fonts-inter/copyright Legal/Inter.txt)

add_manual(${made}/manual.pdf chorus/manual/playing.html)
made_data(chorus/data manual.pdf)

# Both choruses get the same presets. But their value "p7" is Spread in the stereo version and Phase in the mono
# version, where presets must set it to 0.
function(reset_phase_in_presets product)
  file(GLOB_RECURSE presets RELATIVE ${CMAKE_CURRENT_SOURCE_DIR}/chorus/data chorus/data/*.preset)
  list(TRANSFORM presets PREPEND "${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/${product} data/")
  if(presets)
    add_custom_command(OUTPUT ${product}.stamp APPEND
      COMMAND sed -i "s/ p7=\"[^\"]*\"/ p7=\"0\"/" ${presets})
  endif()
endfunction()
