// The two doors between C++ and generated code.

    .intel_syntax noprefix

// ---- RunGeneratedCode: see entry_stub.h. This is the loop that every sample goes through. ----------------------------

// 32-bit code knows no register above the eighth.
#define CODE            r12
#define SAMPLE          r13
#define SAMPLE_32       r13d
#define ROUNDS          r14 // that its loops may take before the time is checked
#define ROUNDS_32       r14d
#define FRAME           r15

#define COUNT_ROUND     qword ptr [FRAME + 0] // where kCountRound in loop_watch.h has it
#define LATEST_LOOP     qword ptr [FRAME + 8] // a LatestLoop, of 16 bytes
#define ENDLESS_LOOP    qword ptr [FRAME + 24]
#define TAPS            qword ptr [FRAME + 32]
#define TAPS_END        qword ptr [FRAME + 40]
#define DATA_BLOCK      dword ptr [FRAME + 48]
#define COUNTER         dword ptr [FRAME + 52]
#define SAMPLES         dword ptr [FRAME + 56]
#define CALLERS_MXCSR   dword ptr [FRAME + 60]
#define CALLERS_X87     word ptr [FRAME + 64]
#define SETTING         [FRAME + 68]
#define OWN_BYTES       72 // leaves RSP on a multiple of 16

#define ROUNDS_BETWEEN_LOOKS 0x10000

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
    mov FRAME, rsp

    mov edi, edi                        // an argument of 32 bits may have anything above them
    mov CODE, rdi
    mov DATA_BLOCK, esi
    mov COUNTER, edx
    mov SAMPLES, ecx
    mov TAPS, r8
    mov TAPS_END, r9
    lea rax, [rip + CountRound]
    mov COUNT_ROUND, rax
    mov ENDLESS_LOOP, 0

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
    mov ROUNDS_32, ROUNDS_BETWEEN_LOOKS
    mov LATEST_LOOP, 0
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

.Lleave:
    emms                                // whatever the code left on the x87 stack goes
    fnstsw ax
    test ax, ax
    jz .Lclean                          // translated code seldom touches the x87, and a reset takes a hundred cycles
    fninit
.Lclean:
    fldcw CALLERS_X87
    ldmxcsr CALLERS_MXCSR
    mov rax, ENDLESS_LOOP

    add rsp, OWN_BYTES
    .cfi_adjust_cfa_offset -OWN_BYTES
    restore r15, r14, r13, r12, rbx, rbp
    ret
    .cfi_endproc
    .size RunGeneratedCode, . - RunGeneratedCode

// ---- One more round of a loop in generated code: see loop_watch.h. The loop finds everything as it was, also the flags.

    .p2align 4
CountRound:
    lea ROUNDS, [ROUNDS - 1]
    xchg rcx, ROUNDS
    jrcxz .Llook
    xchg rcx, ROUNDS
    ret

#define SAVED_BYTES     56
#define FXSAVE_BYTES    512

.Llook:
    xchg rcx, ROUNDS
    pushfq
    .irp register, rax, rcx, rdx, rsi, rdi, rbp
    push \register
    .endr
    mov rbp, rsp
    sub rsp, FXSAVE_BYTES
    and rsp, -16
    fxsave64 [rsp]

    mov rdi, [rbp + SAVED_BYTES]        // the return address is that of the jump back
    lea rsi, LATEST_LOOP
    call FindEndlessLoop
    test rax, rax
    jnz .Lendless

    mov ROUNDS_32, ROUNDS_BETWEEN_LOOKS
    fxrstor64 [rsp]
    mov rsp, rbp
    .irp register, rbp, rdi, rsi, rdx, rcx, rax
    pop \register
    .endr
    popfq
    ret

.Lendless:                              // of what the code has begun, nothing but the data block is left
    mov rsp, FRAME
    mov ENDLESS_LOOP, rax
    jmp .Lleave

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
