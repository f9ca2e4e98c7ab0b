namespace Rollendra.Engine.App;

/// <summary>Which way up a handheld shows its picture. Landscape left is a phone turned counter-clockwise. The names are stored.</summary>
public enum ScreenOrientation { Automatic, LandscapeLeft, LandscapeRight, Portrait }
