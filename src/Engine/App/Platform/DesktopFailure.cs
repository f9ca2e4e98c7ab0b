namespace Rollendra.Engine.App;

/// <summary>Something that this desktop couldn't do, in words for the user.</summary>
/// <param name="Address">The link or folder that it was about.</param>
public sealed record DesktopFailure(string Reason, string? Address = null);
