# Sourced by ./play, ./test and ./publish: brings what a fresh Debian or Ubuntu machine lacks.

need_dotnet() {
  # Without this library .NET refuses to start unless told to do without; the game doesn't use it.
  if [ "$(uname -s)" = Linux ] && [[ $(PATH="$PATH:/sbin:/usr/sbin" ldconfig -p 2>/dev/null) != *libicuuc* ]]; then
    export DOTNET_SYSTEM_GLOBALIZATION_INVARIANT=1
  fi

  command -v dotnet >/dev/null || need_other_sdk
  # To fetch the game's libraries.
  need_packages "libssl.so.*=openssl" "/etc/ssl/certs/*=ca-certificates"
}

need_other_sdk() {
  echo "Rollendra needs the .NET 10 SDK${1:-}: https://dotnet.microsoft.com/download" >&2
  exit 1
}

# Whether there is a library, a file (given as a pattern) or a command of that name.
has() {
  case $1 in
    lib*) [[ $libraries == *$1\ * ]] ;;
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
  if [ "$(id -u)" != 0 ]; then
    # Only somebody at a terminal can be asked for the password.
    as_root="sudo"
    [ -t 0 ] || as_root="sudo -n"
    command -v sudo >/dev/null && $as_root true 2>/dev/null || lacks_packages "Please install what is missing, then try again"
  fi
  echo "Installing$missing ..." >&2
  $as_root apt-get update -qq >/dev/null 2>&1 || true
  $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null 2>&1 ||
    lacks_packages "The packages couldn't be fetched; this shows why"
}

lacks_packages() {
  echo "$1: sudo apt-get install$missing" >&2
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

# Has dotnet build something; only errors are worth reading.
run_dotnet() {
  built=$(dotnet "$@" -c Release -v quiet -nologo 2>&1) && return
  dotnet --version >/dev/null 2>&1 || need_other_sdk ", and the one here is older"
  [[ $built != *NU1301* ]] || built="The game's libraries couldn't be fetched. Please try again when this computer is online."
  echo "$built" >&2
  exit 1
}
