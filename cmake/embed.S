// The bytes of FILE, from NAME##Begin to NAME##End.
#define JOIN(a, b) a##b
#define LABEL(name, end) JOIN(name, end)
  .section .rodata
  .globl LABEL(NAME, Begin), LABEL(NAME, End)
  .hidden LABEL(NAME, Begin), LABEL(NAME, End)
LABEL(NAME, Begin):
  .incbin FILE
LABEL(NAME, End):
  .section .note.GNU-stack, "", %progbits
