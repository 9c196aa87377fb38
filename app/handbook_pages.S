// The pages that the program's help is made of, as they stand in the source. handbook.cpp declares the symbols.

    .section .rodata
    .global readme_page, readme_page_end, code_page, code_page_end

readme_page:        .incbin "README.md"
readme_page_end:
code_page:          .incbin "docs/code.md"
code_page_end:

    .section .note.GNU-stack, "", @progbits
