# sources_in(VARIABLE FOLDER): every source file in and below a folder.
function(sources_in variable folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.S)
    set(${variable} ${sources} PARENT_SCOPE)
endfunction()

# add_floor(NAME [ON FLOOR...]): the library made of the folder NAME, which stands on the floors named.
#
# The project's root is on no include path. Each floor publishes a folder that holds nothing but a link to itself, so
# "model/inst.h" is found only by those who stand on the model: an include that points upward doesn't compile.
function(add_floor name)
    cmake_parse_arguments(PARSE_ARGV 1 floor "" "" ON)
    set(folder ${CMAKE_CURRENT_SOURCE_DIR}/${name})
    set(published ${PROJECT_BINARY_DIR}/include/${name})
    file(MAKE_DIRECTORY ${published})
    file(CREATE_LINK ${folder} ${published}/${name} SYMBOLIC)

    sources_in(sources ${folder})
    list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
    add_library(${name} STATIC ${sources})
    target_include_directories(${name} PUBLIC ${published})
    target_link_libraries(${name} PUBLIC ${floor_ON})
endfunction()
