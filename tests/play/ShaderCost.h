#pragma once
#include <string>

/// How many operations a shader of OpenGL ES takes for one pixel, on its longest way: one for each number that is added,
/// multiplied or compared, a few for a root or an angle, twenty for a look at a texture. Needs the packages glslang-tools and
/// spirv-tools.
int OperationsOf(const std::string& fragmentShader);
