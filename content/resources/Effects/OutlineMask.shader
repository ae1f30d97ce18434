// Marks the pixels of the outlined mesh, so that the fill leaves them out.
queue transparent 100
depth _ZTest
depth-write off
color-write off
stencil mark
cull none
lighting off
fog off
offset -1
float _ZTest 4
