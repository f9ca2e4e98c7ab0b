namespace Rollendra.Game.Core;

/// <summary>Keeps an object active exactly while another one is active.</summary>
public sealed class SyncActive : Component
{
    [Stored] private SceneObject? targetFrom;
    [Stored] private SceneObject? targetTo;

    public SceneObject? TargetFrom { get => targetFrom; set => targetFrom = value; }
    public SceneObject? TargetTo { get => targetTo; set => targetTo = value; }

    /// <summary>Creates the component on a separate object, because components of inactive objects aren't updated.</summary>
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
