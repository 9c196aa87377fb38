# write_component_headers(FLOOR...): writes "component_headers.h" for the factory, which includes every header of
# those floors. So a class is named twice only: in its header, and in the catalogue.
function(write_component_headers)
    list(TRANSFORM ARGN APPEND /*.h OUTPUT_VARIABLE patterns)
    file(GLOB_RECURSE headers CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR} ${patterns})
    foreach(header ${headers})
        string(APPEND includes "#include \"${header}\"\n")
    endforeach()
    file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/include/components/component_headers.h CONTENT "${includes}")
endfunction()
