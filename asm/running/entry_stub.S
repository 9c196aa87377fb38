// The two doors between C++ and generated code.

    .intel_syntax noprefix

// ---- RunGeneratedCode: see entry_stub.h. This is the loop that every sample goes through. ----------------------------

// 32-bit code knows no register above the eighth.
#define CODE            r12
#define SAMPLE          r13
#define SAMPLE_32       r13d
#define TAPS            r14
#define TAPS_END        r15

#define DATA_BLOCK      dword ptr [rsp + 0]
#define COUNTER         dword ptr [rsp + 4]
#define SAMPLES         dword ptr [rsp + 8]
#define CALLERS_MXCSR   dword ptr [rsp + 12]
#define CALLERS_X87     word ptr [rsp + 16]
#define SETTING         [rsp + 20]
#define OWN_BYTES       24 // leaves RSP on a multiple of 16

#define STREAM_MXCSR    0x1F80 // all exceptions masked, to nearest, no flush to zero
#define STREAM_X87      0x027F // the same, with a 53-bit mantissa

.macro save registers:vararg
    .irp register, \registers
    push \register
    .cfi_adjust_cfa_offset 8
    .cfi_rel_offset \register, 0
    .endr
.endm

.macro restore registers:vararg
    .irp register, \registers
    pop \register
    .cfi_adjust_cfa_offset -8
    .cfi_restore \register
    .endr
.endm

    .text
    .globl RunGeneratedCode
    .type RunGeneratedCode, @function
    .p2align 4
RunGeneratedCode:
    .cfi_startproc
    save rbp, rbx, r12, r13, r14, r15
    sub rsp, OWN_BYTES
    .cfi_adjust_cfa_offset OWN_BYTES

    mov edi, edi                        // an argument of 32 bits may have anything above them
    mov CODE, rdi
    mov DATA_BLOCK, esi
    mov COUNTER, edx
    mov SAMPLES, ecx
    mov TAPS, r8
    mov TAPS_END, r9

    stmxcsr CALLERS_MXCSR
    fnstcw CALLERS_X87
    mov dword ptr SETTING, STREAM_MXCSR
    ldmxcsr SETTING
    mov dword ptr SETTING, STREAM_X87
    fldcw SETTING

    xor SAMPLE_32, SAMPLE_32
    jmp .Lmore_samples

    .p2align 4
.Lsample:
    mov edi, DATA_BLOCK
    mov ecx, COUNTER
    add ecx, SAMPLE_32
    call CODE

    mov r8, TAPS
    jmp .Lmore_taps
.Ltap:                                  // as integers: the bits must not change
    mov r9, [r8]
    mov r10, [r8 + 8]
    mov r9d, [r9]
    mov [r10 + 4 * SAMPLE], r9d
    add r8, 16
.Lmore_taps:
    cmp r8, TAPS_END
    jne .Ltap

    inc SAMPLE_32
.Lmore_samples:
    cmp SAMPLE_32, SAMPLES
    jl .Lsample

    emms                                // whatever the code left on the x87 stack goes
    fnstsw ax
    test ax, ax
    jz .Lclean                          // translated code seldom touches the x87, and a reset takes a hundred cycles
    fninit
.Lclean:
    fldcw CALLERS_X87
    ldmxcsr CALLERS_MXCSR

    add rsp, OWN_BYTES
    .cfi_adjust_cfa_offset -OWN_BYTES
    restore r15, r14, r13, r12, rbx, rbp
    ret
    .cfi_endproc
    .size RunGeneratedCode, . - RunGeneratedCode

// ---- The gate: see callback.h. It runs as a copy in low memory. ------------------------------------------------------

    .section .rodata
    .globl kCallbackGate, kCallbackGateEnd
kCallbackGate:
    push rbp
    mov rbp, rsp
    push rsi                            // 32-bit code counts on these two, and a 64-bit function doesn't keep them
    push rdi
    and rsp, -16
    mov rdi, [rcx + 8]
    call [rcx]
    mov rsi, [rbp - 8]
    mov rdi, [rbp - 16]
    leave
    ret
kCallbackGateEnd:

    .section .note.GNU-stack, "", @progbits
