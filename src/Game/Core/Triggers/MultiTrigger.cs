namespace Rollendra.Game.Core;

/// <summary>Another name for <see cref="Trigger{T}"/>.</summary>
public class MultiTrigger<T> : Trigger<T> where T : Component;
