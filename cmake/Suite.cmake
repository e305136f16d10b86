# One target for each folder. Its sources are the folder's own *.cpp, its headers are seen by those who link it and by
# no one else: every target offers them in an include folder of its own, under their path from the root.

# Gives TARGET's dependants these headers.
function(suite_offer_headers target scope)
  set(offered ${CMAKE_BINARY_DIR}/include/${target})
  file(REMOVE_RECURSE ${offered})
  file(MAKE_DIRECTORY ${offered})
  foreach(header ${ARGN})
    file(RELATIVE_PATH place ${CMAKE_SOURCE_DIR} ${header})
    get_filename_component(folder ${place} DIRECTORY)
    file(MAKE_DIRECTORY ${offered}/${folder})
    file(CREATE_LINK ${header} ${offered}/${place} SYMBOLIC)
  endforeach()
  target_include_directories(${target} ${scope} ${offered})
endfunction()

# suite_library(name [STATIC|SHARED|INTERFACE] [PUBLIC targets...] [PRIVATE targets...] [WITH folders...])
# WITH takes in folders below whose code and this folder's need each other.
function(suite_library target kind)
  cmake_parse_arguments(ARG "" "" "PUBLIC;PRIVATE;WITH" ${ARGN})
  list(TRANSFORM ARG_WITH APPEND /*.h OUTPUT_VARIABLE more_headers)
  list(TRANSFORM ARG_WITH APPEND /*.cpp OUTPUT_VARIABLE more_sources)
  file(GLOB headers CONFIGURE_DEPENDS *.h ${more_headers})
  if(kind STREQUAL "INTERFACE")
    add_library(${target} INTERFACE)
    suite_offer_headers(${target} INTERFACE ${headers})
    target_link_libraries(${target} INTERFACE ${ARG_PUBLIC})
    return()
  endif()
  file(GLOB sources CONFIGURE_DEPENDS *.cpp ${more_sources})
  add_library(${target} ${kind} ${sources})
  suite_offer_headers(${target} PUBLIC ${headers})
  target_link_libraries(${target} PUBLIC ${ARG_PUBLIC} PRIVATE ${ARG_PRIVATE})
  if(kind STREQUAL "SHARED")
    install(TARGETS ${target} LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR})
  endif()
endfunction()

# All that people start, and the servers these programs load: what ./run builds.
add_custom_target(programs)

# suite_server(name targets...): a COM server; the com library looks for servers in the folder "servers" beside itself.
function(suite_server target)
  file(GLOB sources CONFIGURE_DEPENDS *.cpp)
  add_library(${target} MODULE ${sources})
  target_link_libraries(${target} PRIVATE ${ARGN})
  add_dependencies(programs ${target})
  set_target_properties(${target} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/servers)
  install(TARGETS ${target} LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR}/servers)
endfunction()

# suite_program(name targets...): a program people start, from the folder's own sources.
function(suite_program target)
  file(GLOB sources CONFIGURE_DEPENDS *.cpp)
  if(SUITE_SANITIZERS)
    list(APPEND sources ${CMAKE_SOURCE_DIR}/tests/sanitizers.cpp)
  endif()
  add_executable(${target} ${sources})
  target_link_libraries(${target} PRIVATE ${ARGN})
  add_dependencies(programs ${target})
  install(TARGETS ${target} RUNTIME DESTINATION ${CMAKE_INSTALL_BINDIR})
endfunction()

# suite_test(name targets...): one test program from the folder's own sources.
function(suite_test target)
  file(GLOB sources CONFIGURE_DEPENDS *.cpp)
  if(SUITE_SANITIZERS)
    list(APPEND sources ${CMAKE_SOURCE_DIR}/tests/sanitizers.cpp)
  endif()
  add_executable(${target} ${sources})
  target_link_libraries(${target} PRIVATE ${ARGN} GTest::gmock GTest::gtest_main)
  # Tests spend their time in the suite's own code, which keeps its optimisation; the tests themselves compile
  # faster. With less of it GCC 12 takes an empty std::function for one without a value.
  target_compile_options(${target} PRIVATE -O1 -Wno-maybe-uninitialized)
  set_target_properties(${target} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests
    BUILD_RPATH "$ORIGIN/../lib")
  gtest_discover_tests(${target} DISCOVERY_MODE PRE_TEST PROPERTIES TIMEOUT 600)
endfunction()
