using System.ComponentModel;
using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.App;

/// <summary>Something that this desktop couldn't do, in words for the user.</summary>
/// <param name="Address">The link or folder that it was about.</param>
public sealed record DesktopFailure(string Reason, string? Address = null);
