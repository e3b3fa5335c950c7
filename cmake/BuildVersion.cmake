# The developers' menu shows how many commits a build stands on. The game reads the number as it starts: a commit costs
# no compiling, only this line of text.
find_package(Git QUIET)
set(BUILD_VERSION ${CMAKE_SOURCE_DIR}/assets/Pelko/buildVersion.txt)
if(GIT_FOUND)
  execute_process(COMMAND ${GIT_EXECUTABLE} rev-parse --path-format=absolute --git-path logs/HEAD
                  WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} OUTPUT_VARIABLE COMMITS OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
endif()
if(COMMITS AND EXISTS ${COMMITS})
  add_custom_command(OUTPUT ${BUILD_VERSION} DEPENDS ${COMMITS}
                     COMMAND ${GIT_EXECUTABLE} rev-list --count HEAD > ${BUILD_VERSION}
                     WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMENT "Build version" VERBATIM)
  add_custom_target(build_version DEPENDS ${BUILD_VERSION})
else()
  add_custom_target(build_version)  # unknown
endif()
