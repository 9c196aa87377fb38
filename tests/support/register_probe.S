// KeepsRegisters: see register_probe.h. It enters with a mark in each register, and looks at them afterwards.

    .intel_syntax noprefix
    .text
    .globl KeepsRegisters
KeepsRegisters:
    push ebp
    push ebx
    push esi
    push edi
    mov eax, [esp + 20]
    mov edx, [esp + 24]
    push 0                  // no taps
    push 0
    push 3                  // samples
    push 0                  // counter
    push edx
    push eax

    lea ebx, [esp + 1]      // marks made from ESP check ESP too
    lea esi, [esp + 2]
    lea edi, [esp + 3]
    lea ebp, [esp + 4]
    call RunGeneratedCode
    lea eax, [esp + 1]
    sub ebx, eax
    inc eax
    sub esi, eax
    inc eax
    sub edi, eax
    inc eax
    sub ebp, eax
    or ebx, esi
    or ebx, edi
    or ebx, ebp
    sete al

    add esp, 24
    pop edi
    pop esi
    pop ebx
    pop ebp
    ret

    .section .note.GNU-stack, "", @progbits
