namespace Rollendra.Engine.Graphics;

/// <summary>Shows something that is made anew for each camera: particles, trails, lines.</summary>
public abstract class EffectRenderer : Renderer
{
    internal abstract void Write(EffectBatch batch);

    protected override void OnEnable()
    {
        base.OnEnable();
        VisibleWorld.Effects.Add(this);
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        VisibleWorld.Effects.Remove(this);
    }
}
