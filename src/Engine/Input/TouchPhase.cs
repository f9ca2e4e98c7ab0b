namespace Rollendra.Engine.Input;

/// <summary>What has happened to a touch in this frame.</summary>
public enum TouchPhase { Began, Moved, Still, Ended }
