using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Renders thumbnails of single objects, seen diagonally from above.</summary>
public class RenderMesh : CameraSnapshot<RenderMesh.MeshJob>
{
    /// <summary>Objects up to this height are always shown completely.</summary>
    private const float MaxFullHeight = 10;
    private static readonly Vector3 viewpoint = new(50, 50, -50);

    /// <summary>The object is moved to this layer, and the camera renders only this layer.</summary>
    public string renderLayerName = "BlockPreview";

    /// <summary>Parts on these layers are neither rendered nor included in the object's bounds.</summary>
    public uint ignoreLayers = Layers.Mask(Layers.RenderMeshIgnore);

    /// <summary>Shows only the top of tall objects, which would otherwise be tiny in the thumbnail.</summary>
    public bool clampBoundsToCube;

    public sealed class MeshJob
    {
        public int Width;
        public int Height;

        /// <summary>Creates the object. The requester has to destroy it afterwards.</summary>
        public required Func<SceneObject> ObjectFactory;
        public required Action<Texture2D> Callback;
    }

    /// <summary>Called after the object has been framed. Derived classes can change the view or add more objects.</summary>
    protected virtual void OnCameraPositioned(SceneObject go, Bounds bounds) { }

    protected override void OnPreSnapshot(RenderJob job)
    {
        var meshJob = job.Payload;
        Camera.TargetTexture = ReuseOrReplace(Camera.TargetTexture, Math.Max(meshJob.Width, 1), Math.Max(meshJob.Height, 1));
        var layer = Layers.ByName(renderLayerName);
        Camera.CullingMask = 1u << layer;

        var sceneObject = meshJob.ObjectFactory();
        foreach (var part in sceneObject.Transform.AllChildren(includeItself: true))
            if (!ignoreLayers.Contains(part.SceneObject.Layer)) part.SceneObject.Layer = layer;
        FrameObject(sceneObject);
    }

    protected override void OnPostSnapshot(RenderJob job, Texture2D texture) => job.Payload.Callback(texture);

    /// <summary>Returns the existing texture if it has the right size. Otherwise destroys it and creates a new one.</summary>
    private static RenderTexture ReuseOrReplace(RenderTexture? existing, int width, int height)
    {
        if (existing is { IsAlive: true } && existing.Width == width && existing.Height == height) return existing;
        DestroyNow(existing);
        return new RenderTexture(width, height);
    }

    /// <summary>Points the camera at the object and moves it to a distance at which the object fills the view.</summary>
    private void FrameObject(SceneObject sceneObject)
    {
        Camera.Transform.LocalPosition = viewpoint;
        var bounds = sceneObject.GetCompositeBoundingBounds(ignoreLayers);

        // Ignore the lower part of tall objects, so that the camera can get closer to the top.
        if (clampBoundsToCube && bounds.Size.y > MaxFullHeight) bounds = bounds.CreateBoxFromBounds();

        Camera.Transform.LookAt(bounds.center);
        Camera.FillCameraView(bounds.center, MathF.Max(bounds.Size.x, MathF.Max(bounds.Size.y, bounds.Size.z)));
        OnCameraPositioned(sceneObject, bounds);
    }
}
