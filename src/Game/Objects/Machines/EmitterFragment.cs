using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors say what an emitter releases, and when.</summary>
public sealed class EmitterFragment : ListedFragment
{
    public Emitter emitter = null!;

    /// <summary>The boulder that is released if the author has chosen nothing.</summary>
    public SceneObject fallback = null!;

    public override string Name => "emitter";

    protected override void Awake()
    {
        Offer("ToEmit", () => emitter.toEmit, value => emitter.toEmit = value == null ? fallback : value!);
        Offer("Lifespan", () => emitter.lifespan, value => emitter.lifespan = value);
        Offer("Delay", () => emitter.delay, value => emitter.delay = value);
        Offer("Interval", () => emitter.interval, value => emitter.interval = value);
    }

    /// <summary>
    /// The boulder is inactive, so it doesn't get the level's materials by itself. They are copied from the drop, which looks the same.
    /// </summary>
    public override void OnLoaded()
    {
        base.OnLoaded();
        fallback.GetComponent<MeshRenderer>()!.SharedMaterials = emitter.drop.GetComponent<MeshRenderer>()!.SharedMaterials;
    }
}
