// KeepsRegisters: see register_probe.h. It enters with a mark in each register, and looks at them afterwards.

#define KEPT rbx, rbp, r12, r13, r14, r15

    .intel_syntax noprefix
    .text
    .globl KeepsRegisters
KeepsRegisters:
    mov rax, rsp                // marks made from RSP check RSP too
    .irp register, KEPT
    push \register
    inc rax
    mov \register, rax
    .endr
    push rax                    // aligns the stack

    xor edx, edx                // counter
    mov ecx, 3                  // samples
    xor r8d, r8d                // no taps
    xor r9d, r9d
    call RunGeneratedCode

    pop rax
    lea rax, [rsp + 48]
    xor edx, edx
    .irp register, KEPT
    inc rax
    sub \register, rax
    or rdx, \register
    .endr
    sete al

    .irp register, r15, r14, r13, r12, rbp, rbx
    pop \register
    .endr
    ret

    .section .note.GNU-stack, "", @progbits
