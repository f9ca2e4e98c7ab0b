namespace Rollendra.Game.Core;

/// <summary>Activates and deactivates an object together with another one.</summary>
public sealed class SyncActive : Component
{
    [Stored] private SceneObject? targetFrom;
    [Stored] private SceneObject? targetTo;

    public SceneObject? TargetFrom { get => targetFrom; set => targetFrom = value; }
    public SceneObject? TargetTo { get => targetTo; set => targetTo = value; }

    /// <summary>Puts the component on an object of its own, because components of an inactive object don't run.</summary>
    public static SceneObject Create(SceneObject targetFrom, SceneObject targetTo)
    {
        var holder = new SceneObject("Sync Active");
        var sync = holder.AddComponent<SyncActive>();
        sync.targetFrom = targetFrom;
        sync.targetTo = targetTo;
        return holder;
    }

    protected override void Update()
    {
        if (targetFrom is { IsAlive: true } from && targetTo is { IsAlive: true } to) to.Active = from.Active;
    }
}
