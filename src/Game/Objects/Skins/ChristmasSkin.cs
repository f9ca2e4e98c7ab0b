namespace Rollendra.Game.Objects;

/// <summary>A bauble with a hat, in its own snowfall.</summary>
public sealed class ChristmasSkin : BreakableSkin
{
    private const float SnowHeight = 15, HatHeight = 0.15f;

    public string hatPrefab = "";
    public string snowPrefab = "";

    private SceneObject? hat;

    protected override void Awake()
    {
        base.Awake();
        PutOnHat();
    }

    protected override void OnAttached()
    {
        base.OnAttached();
        KeepAt(MakeCompanion(snowPrefab), Player!.Transform, Vector3.Up * SnowHeight, SyncTransform.SyncMode.AfterFrame);
    }

    protected override void OnBallBreaks(Vector3 force)
    {
        base.OnBallBreaks(force);
        DestroyLater(hat);
    }

    protected override void OnEntityRevived()
    {
        base.OnEntityRevived();
        PutOnHat();
    }

    private void PutOnHat()
    {
        DestroyLater(hat);
        hat = MakeCompanion(hatPrefab);
        KeepAt(hat, Transform, Vector3.Up * HatHeight, SyncTransform.SyncMode.AfterFrame);

        // When a VacuumEnemy swallows the ball, the skin shrinks, and the hat has to shrink with it.
        hat.GetComponent<SyncTransform>()!.syncScale = true;
        foreach (var part in hat.Transform.AllChildren(includeItself: true)) part.SceneObject.Layer = SceneObject.Layer;
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        ShowHat(true);
    }

    /// <summary>Hides the hat together with the skin, for example during a teleport.</summary>
    protected override void OnDisable() => ShowHat(false);

    private void ShowHat(bool on)
    {
        if (hat is { IsAlive: true }) hat.Active = on;
    }

    protected override void OnDetached() => DestroyLater(hat);
}
