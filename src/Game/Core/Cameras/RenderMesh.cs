using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Takes pictures of single objects for lists: alone on a layer, seen from above at an angle, and filling the view.</summary>
public class RenderMesh : CameraSnapshot<RenderMesh.MeshJob>
{
    private const float MaxBoxHeight = 10;
    private static readonly Vector3 viewpoint = new(50, 50, -50);

    /// <summary>The layer that the camera sees and the object is moved to.</summary>
    public string renderLayerName = "BlockPreview";

    /// <summary>Parts on these layers don't appear in the picture and don't count for the object's size.</summary>
    public uint ignoreLayers = Layers.Mask(Layers.RenderMeshIgnore);

    /// <summary>Shows only the top of tall towers.</summary>
    public bool clampBoundsToCube;

    public sealed class MeshJob
    {
        public int Width;
        public int Height;

        /// <summary>Makes the object; whoever asked for the picture removes it again.</summary>
        public required Func<SceneObject> ObjectFactory;
        public required Action<Texture2D> Callback;
    }

    /// <summary>Called when the object is in view, so that derived classes can add more to the picture.</summary>
    protected virtual void OnCameraPositioned(SceneObject go, Bounds bounds) { }

    protected override void OnPreSnapshot(RenderJob job)
    {
        var wanted = job.Payload;
        Camera.TargetTexture = ReuseOrReplace(Camera.TargetTexture, Math.Max(wanted.Width, 1), Math.Max(wanted.Height, 1));
        var layer = Layers.ByName(renderLayerName);
        Camera.CullingMask = 1u << layer;

        var go = wanted.ObjectFactory();
        foreach (var part in go.Transform.AllChildren(true))
            if (!ignoreLayers.Contains(part.SceneObject.Layer)) part.SceneObject.Layer = layer;
        PositionCamera(go);
    }

    protected override void OnPostSnapshot(RenderJob job, Texture2D texture) => job.Payload.Callback(texture);

    /// <summary>Makes a new texture, and destroys the old one, if the last picture had another size.</summary>
    private static RenderTexture ReuseOrReplace(RenderTexture? last, int width, int height)
    {
        if (last is { IsAlive: true } && last.Width == width && last.Height == height) return last;
        DestroyNow(last);
        return new RenderTexture(width, height);
    }

    /// <summary>
    /// Lets the camera look at the object from above, at an angle and from such a distance that the object fills the view.
    /// </summary>
    private void PositionCamera(SceneObject go)
    {
        Camera.Transform.LocalPosition = viewpoint;
        var bounds = go.GetCompositeBoundingBounds(ignoreLayers);
        if (clampBoundsToCube && bounds.Size.y > MaxBoxHeight) bounds = bounds.CreateBoxFromBounds();

        Camera.Transform.LookAt(bounds.center);
        Camera.FillCameraView(bounds.center, MathF.Max(bounds.Size.x, MathF.Max(bounds.Size.y, bounds.Size.z)));
        OnCameraPositioned(go, bounds);
    }
}
