namespace Rollendra.Engine.Graphics;

/// <summary>Base class of particles, trails and lines. Their geometry depends on the camera, so it is created for each view.</summary>
public abstract class EffectRenderer : Renderer
{
    /// <summary>Adds the effect's rectangles for the current view to the batch.</summary>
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
