# Most of a file's time would go into the headers of libraries, so those are compiled once. Ours stay out: they change.
set(standard_headers <algorithm> <array> <atomic> <chrono> <cmath> <functional> <map> <memory> <mutex> <optional>
    <ranges> <set> <span> <string> <unordered_map> <variant> <vector>)

# add_precompiled(NAME HEADER...): a set of headers that several targets share.
function(add_precompiled name)
    file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/empty.cpp CONTENT "")
    add_library(${name} OBJECT ${PROJECT_BINARY_DIR}/empty.cpp)
    target_precompile_headers(${name} PRIVATE ${standard_headers} ${ARGN})
endfunction()

# precompile(NAME TARGET...)
function(precompile name)
    foreach(target ${ARGN})
        target_precompile_headers(${target} REUSE_FROM ${name})
    endforeach()
endfunction()
