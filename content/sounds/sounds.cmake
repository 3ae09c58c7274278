# Renders content/sounds/*.txt and content/music/*.txt to <build>/content/sounds/<name>.wav, each only when it changed.
file(GLOB RENDER_SOURCES CONFIGURE_DEPENDS tools/render/*.cpp)
add_executable(render ${RENDER_SOURCES})
target_compile_options(render PRIVATE -O3)

file(GLOB SOUND_TEXTS CONFIGURE_DEPENDS content/sounds/*.txt content/music/*.txt)
file(GLOB INSTRUMENT_TEXTS CONFIGURE_DEPENDS content/music/instruments/*.txt)
set(SOUND_FOLDER ${CMAKE_BINARY_DIR}/content/sounds)
file(MAKE_DIRECTORY ${SOUND_FOLDER})
set(SOUND_INDEX "")
foreach(text ${SOUND_TEXTS})
  get_filename_component(name ${text} NAME_WE)
  set(instruments "")
  if(text MATCHES "/music/")
    set(instruments ${INSTRUMENT_TEXTS})
  endif()
  add_custom_command(OUTPUT ${SOUND_FOLDER}/${name}.wav
    COMMAND render ${text} ${SOUND_FOLDER}/${name}.wav
    DEPENDS render ${text} ${instruments}
    COMMENT "Rendering the sound ${name}")
  list(APPEND SOUND_FILES ${SOUND_FOLDER}/${name}.wav)
  string(APPEND SOUND_INDEX "${name}\n")
endforeach()
file(GENERATE OUTPUT ${SOUND_FOLDER}/index.txt CONTENT "${SOUND_INDEX}")
add_custom_target(sounds ALL DEPENDS ${SOUND_FILES})
