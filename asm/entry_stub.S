// RunGeneratedCode: see entry_stub.h. This is the loop that every sample goes through.
// Nothing stays in a register across the call, because a user's assembler code may use them all.

    .intel_syntax noprefix

// The frame: our own slots, the saved registers and the return address, then the arguments.
#define SAMPLE          dword ptr [esp + 0]
#define CALLERS_MXCSR   dword ptr [esp + 4]
#define CALLERS_X87     word ptr [esp + 8]
#define SETTING         [esp + 12]
#define OWN_BYTES       28 // leaves ESP on a multiple of 16
#define ARGUMENT(n)     dword ptr [esp + OWN_BYTES + 20 + 4 * n]
#define CODE            ARGUMENT(0)
#define DATA_BLOCK      ARGUMENT(1)
#define COUNTER         ARGUMENT(2)
#define SAMPLES         ARGUMENT(3)
#define TAPS            ARGUMENT(4)
#define TAPS_END        ARGUMENT(5)

#define STREAM_MXCSR    0x1F80 // all exceptions masked, to nearest, no flush to zero
#define STREAM_X87      0x027F // the same, with a 53-bit mantissa

.macro save register
    push \register
    .cfi_adjust_cfa_offset 4
    .cfi_rel_offset \register, 0
.endm

.macro restore register
    pop \register
    .cfi_adjust_cfa_offset -4
    .cfi_restore \register
.endm

    .text
    .globl RunGeneratedCode
    .type RunGeneratedCode, @function
    .p2align 4
RunGeneratedCode:
    .cfi_startproc
    save ebp
    save ebx
    save esi
    save edi
    sub esp, OWN_BYTES
    .cfi_adjust_cfa_offset OWN_BYTES

    stmxcsr CALLERS_MXCSR
    fnstcw CALLERS_X87
    mov dword ptr SETTING, STREAM_MXCSR
    ldmxcsr SETTING
    mov dword ptr SETTING, STREAM_X87
    fldcw SETTING

    xor ebx, ebx
    jmp .Lmore_samples

    .p2align 4
.Lsample:
    mov SAMPLE, ebx
    mov edi, DATA_BLOCK
    mov ecx, COUNTER
    add ecx, ebx
    call CODE
    mov ebx, SAMPLE

    mov esi, TAPS
    jmp .Lmore_taps
.Ltap:                                  // as integers: the bits must not change
    mov eax, [esi]
    mov edx, [esi + 4]
    mov eax, [eax]
    mov [edx + 4 * ebx], eax
    add esi, 8
.Lmore_taps:
    cmp esi, TAPS_END
    jne .Ltap

    inc ebx
.Lmore_samples:
    cmp ebx, SAMPLES
    jl .Lsample

    fninit                              // whatever the code left on the x87 stack goes
    fldcw CALLERS_X87
    ldmxcsr CALLERS_MXCSR

    add esp, OWN_BYTES
    .cfi_adjust_cfa_offset -OWN_BYTES
    restore edi
    restore esi
    restore ebx
    restore ebp
    ret
    .cfi_endproc
    .size RunGeneratedCode, . - RunGeneratedCode

    .section .note.GNU-stack, "", @progbits
