#!/bin/bash
# Runs the compiler through ccache, with paths relative to the build folder: clones of the project in different
# folders then share what they compiled. Depend mode (CCACHE_DEPEND) uses the compiler's dependency file;
# running the preprocessor instead would take a third of the compile time.
export CCACHE_BASEDIR=${PWD%/*} CCACHE_NOHASHDIR=1 CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=1
export CCACHE_DEPEND=1
# ccache leaves a path with blanks absolute in dependency files. Other clones, which would get those, would then miss changes
# of their own sources; so such a folder doesn't share.
[[ $PWD != *[[:space:]]* ]] || export CCACHE_NAMESPACE=$PWD
# With its heap in huge pages the compiler takes half the time in a virtual machine, and less elsewhere too.
export GLIBC_TUNABLES=glibc.malloc.hugetlb=1:glibc.malloc.top_pad=16777216:glibc.malloc.mmap_threshold=1073741824
command=("${@//"$PWD/"/}")
if [[ " $* " != *" -emit-pch "* ]]; then
    # CMake's unity files include their sources by absolute paths, which differ from clone to clone.
    source=${command[-1]}
    if [[ $source == */Unity/*.cxx ]]; then
        text=$(<"$source")
        relative=${text//"\"$CCACHE_BASEDIR/"/'"'}
        if [[ $relative != "$text" ]]; then
            echo "$relative" >"$source.relative"
            touch -r "$source" "$source.relative" # else ninja would build it again
            mv "$source.relative" "$source"
        fi
    fi
    exec ccache "${command[@]}"
fi

# A precompiled header holds the path of its folder, so each folder makes its own. A checksum of its inputs tells
# ccache that they are equivalent.
"${command[@]}" || exit
for word in "${command[@]}"; do
    [[ $word == *.pch ]] && header=$word
done
{
    echo "${command[@]//"$CCACHE_BASEDIR"/}"
    text=$(<"${header%.pch}")
    echo "${text//"$CCACHE_BASEDIR"/}"
    "$1" --version
    stat -c '%s %Y' /usr/include/c++/*/{vector,string,algorithm}
} | sha256sum >"$header.sum"
