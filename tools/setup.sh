# Sourced by ./play and ./test: brings what a fresh Debian or Ubuntu machine lacks.

need_dotnet() {
  command -v dotnet >/dev/null && return
  echo "Rollendra needs the .NET 10 SDK: https://dotnet.microsoft.com/download" >&2
  exit 1
}

# Installs the packages that lack one of the given files: need_packages FILE=PACKAGE ...
need_packages() {
  [ "$(uname -s)" = Linux ] || return 0
  missing=""
  for pair in "$@"; do
    name=${pair%%=*} package=${pair#*=}
    if [ "${name#lib}" != "$name" ]; then
      ldconfig -p 2>/dev/null | grep -q "$name" || /sbin/ldconfig -p 2>/dev/null | grep -q "$name" || missing="$missing $package"
    elif [ "${name#/}" != "$name" ]; then
      ls $name >/dev/null 2>&1 || missing="$missing $package"
    else
      command -v "$name" >/dev/null || missing="$missing $package"
    fi
  done
  [ -z "$missing" ] && return 0
  if command -v apt-get >/dev/null; then
    as_root=""
    [ "$(id -u)" = 0 ] || as_root="sudo -n"
    if [ -z "$as_root" ] || sudo -n true 2>/dev/null; then
      echo "Installing$missing ..." >&2
      if $as_root apt-get update -qq >/dev/null && DEBIAN_FRONTEND=noninteractive $as_root apt-get install -y -qq --no-install-recommends $missing >/dev/null; then
        return 0
      fi
    fi
    echo "Please install what is missing, then try again: sudo apt-get install$missing" >&2
  else
    echo "Please install what is missing, then try again (Debian's names):$missing" >&2
  fi
  exit 1
}

# What the window and its picture need, with or without a graphics card.
need_graphics() {
  need_packages libEGL.so.1=libegl1 libGL.so.1=libgl1 "/usr/lib/*/dri/swrast_dri.so=libgl1-mesa-dri" \
    libX11.so.6=libx11-6 libXext.so.6=libxext6 libXcursor.so.1=libxcursor1 libXi.so.6=libxi6 libXrandr.so.2=libxrandr2 libXfixes.so.3=libxfixes3 \
    libfontconfig.so.1=libfontconfig1
}
