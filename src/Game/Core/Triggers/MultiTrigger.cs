namespace Rollendra.Game.Core;

/// <summary>Alias of <see cref="Trigger{T}"/>.</summary>
public class MultiTrigger<T> : Trigger<T> where T : Component;
