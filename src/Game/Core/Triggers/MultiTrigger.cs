namespace Rollendra.Game.Core;

/// <summary>The same volume under its other name.</summary>
public class MultiTrigger<T> : Trigger<T> where T : Component;
