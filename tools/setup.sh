# Sourced by ./play, ./test and ./publish: brings what a fresh Debian or Ubuntu machine lacks.

need_dotnet() {
  # Without this library .NET refuses to start unless told to do without; the game doesn't use it.
  if [ "$(uname -s)" = Linux ] && [[ $(PATH="$PATH:/sbin:/usr/sbin" ldconfig -p 2>/dev/null) != *libicuuc* ]]; then
    export DOTNET_SYSTEM_GLOBALIZATION_INVARIANT=1
  fi

  command -v dotnet >/dev/null && return
  echo "Rollendra needs the .NET 10 SDK: https://dotnet.microsoft.com/download" >&2
  exit 1
}

# Whether there is a library, a file (given as a pattern) or a command of that name.
has() {
  case $1 in
    lib*) [[ $libraries == *"$1 "* ]] ;;
    */*) compgen -G "$1" >/dev/null ;;
    *) command -v "$1" >/dev/null ;;
  esac
}

# Installs the packages of which something is missing: need_packages NAME=PACKAGE ...
need_packages() {
  [ "$(uname -s)" = Linux ] || return 0
  libraries=$(PATH="$PATH:/sbin:/usr/sbin" ldconfig -p 2>/dev/null || true)
  missing=""
  for pair in "$@"; do
    has "${pair%%=*}" || missing="$missing ${pair#*=}"
  done
  [ -z "$missing" ] && return 0

  # Other systems keep the same things elsewhere, so it is only a hint there; the game itself says what it can't do without.
  if ! command -v apt-get >/dev/null; then
    echo "If the game doesn't start, install what these packages of Debian hold:$missing" >&2
    return 0
  fi

  as_root=""
  [ "$(id -u)" = 0 ] || as_root="sudo -n"
  if [ -z "$as_root" ] || sudo -n true 2>/dev/null; then
    echo "Installing$missing ..." >&2
    if $as_root apt-get update -qq >/dev/null &&
      $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null; then
      return 0
    fi
  fi
  echo "Please install what is missing, then try again: sudo apt-get install$missing" >&2
  exit 1
}

# What the window and its picture need, with or without a graphics card.
need_graphics() {
  need_packages libEGL.so.1=libegl1 libGL.so.1=libgl1 "/usr/lib/*/dri/swrast_dri.so=libgl1-mesa-dri" \
    libX11.so.6=libx11-6 libXext.so.6=libxext6 libXcursor.so.1=libxcursor1 libXi.so.6=libxi6 libXrandr.so.2=libxrandr2 \
    libXfixes.so.3=libxfixes3 libfontconfig.so.1=libfontconfig1
}

# Starts a screen that nobody sees, and leaves its process in $screen for the caller to end.
need_virtual_screen() {
  need_packages Xvfb=xvfb
  picked=$(mktemp)
  Xvfb -displayfd 3 -screen 0 1280x720x24 -nolisten tcp 3>"$picked" 2>/dev/null &
  screen=$!
  for _ in $(seq 100); do [ -s "$picked" ] && break; sleep 0.1; done
  export DISPLAY=":$(cat "$picked")"
  rm -f "$picked"

  # Nobody listens there either, and the sound library complains at length where there is no sound card.
  export SDL_VIDEO_DRIVER=x11 SDL_AUDIO_DRIVER="${SDL_AUDIO_DRIVER:-dummy}"
}

# Builds a project; only errors are worth reading.
build() {
  echo "Building ..." >&2
  built=$(dotnet build "$1" -c Release -v quiet -nologo) || { echo "$built" >&2; exit 1; }
}
