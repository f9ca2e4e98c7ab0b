namespace Rollendra.Game.Core;

/// <summary>Switches one object on and off together with another.</summary>
public sealed class SyncActive : Component
{
    [Stored] private SceneObject? targetFrom;
    [Stored] private SceneObject? targetTo;

    public SceneObject? TargetFrom { get => targetFrom; set => targetFrom = value; }
    public SceneObject? TargetTo { get => targetTo; set => targetTo = value; }

    /// <summary>Sits on an object of its own, since nothing runs on one that is switched off.</summary>
    public static SceneObject Create(SceneObject targetFrom, SceneObject targetTo)
    {
        var made = new SceneObject("Sync Active");
        var sync = made.AddComponent<SyncActive>();
        sync.targetFrom = targetFrom;
        sync.targetTo = targetTo;
        return made;
    }

    protected override void Update()
    {
        if (targetFrom is { IsAlive: true } from && targetTo is { IsAlive: true } to) to.Active = from.Active;
    }
}
