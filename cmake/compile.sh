#!/bin/bash
# Runs the compiler through ccache, with paths relative to the build folder: clones of the project in different
# folders then share what they compiled, precompiled headers too.
export CCACHE_BASEDIR=${PWD%/*} CCACHE_NOHASHDIR=1 CCACHE_SLOPPINESS=pch_defines,time_macros
exec ccache "${@//"$PWD/"/}"
