# write_component_headers(PATTERN...): writes "component_headers.h" for the factory, which includes every header that
# matches, in whatever room. So a class is named twice only: in its header, and in the catalogue.
function(write_component_headers)
    file(GLOB_RECURSE headers CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR} ${ARGN})
    foreach(header ${headers})
        string(APPEND includes "#include \"${header}\"\n")
    endforeach()
    file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/include/components/component_headers.h CONTENT "${includes}")
endfunction()
