using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors choose what an emitter releases, and when.</summary>
public sealed class EmitterFragment : ListedFragment
{
    public Emitter emitter = null!;

    /// <summary>The boulder that is released if the author hasn't chosen an object.</summary>
    public SceneObject fallback = null!;

    public override string Name => "emitter";

    protected override void Awake()
    {
        AddAttribute("ToEmit", () => emitter.toEmit, value => emitter.toEmit = value == null ? fallback : value!);
        AddAttribute("Lifespan", () => emitter.lifespan, value => emitter.lifespan = value);
        AddAttribute("Delay", () => emitter.delay, value => emitter.delay = value);
        AddAttribute("Interval", () => emitter.interval, value => emitter.interval = value);
    }

    /// <summary>
    /// Gives the fallback boulder the materials of the level. It doesn't get them by itself, because it is inactive. They are copied from
    /// the emitter's preview of the boulder, which looks the same.
    /// </summary>
    public override void OnLoaded()
    {
        base.OnLoaded();
        fallback.GetComponent<MeshRenderer>()!.SharedMaterials = emitter.nextBoulder.GetComponent<MeshRenderer>()!.SharedMaterials;
    }
}
