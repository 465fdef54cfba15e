# The compiled class library, for runtime.cpp.
  .section .rodata
  .globl kHotLibraryBegin, kHotLibraryEnd
  .hidden kHotLibraryBegin, kHotLibraryEnd
kHotLibraryBegin:
  .incbin "library.dll"
kHotLibraryEnd:
  .section .note.GNU-stack, "", %progbits
