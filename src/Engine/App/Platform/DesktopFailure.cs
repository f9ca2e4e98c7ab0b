namespace Rollendra.Engine.App;

/// <summary>Describes something that couldn't be opened. Both texts are shown to the user.</summary>
/// <param name="Address">The link or folder that it was about.</param>
public sealed record DesktopFailure(string Reason, string? Address = null);
