namespace Rollendra.Engine.App;

/// <summary>How a phone or tablet rotates its screen. LandscapeLeft means turned counter-clockwise. Settings contain the names.</summary>
public enum ScreenOrientation { Automatic, LandscapeLeft, LandscapeRight, Portrait }
