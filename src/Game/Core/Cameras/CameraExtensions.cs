using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Places cameras so that something fills their view, and keeps what they see.</summary>
public static class CameraExtensions
{
    private const float Radians = MathF.PI / 180;

    /// <summary>Draws the camera into its target texture and copies that into a new one, which belongs to the caller.</summary>
    public static Texture2D RenderToTexture(this Camera camera, TextureFormat textureFormat = TextureFormat.RGBA32, bool mipChain = false)
    {
        var target = camera.TargetTexture ?? throw new ArgumentException("The camera has no target texture.", nameof(camera));
        camera.Render();
        return target.Read(textureFormat, mipChain);
    }

    /// <summary>Moves the camera back along its view until the sphere fits; it doesn't turn.</summary>
    public static void FillCameraView(this Camera camera, Vector3 targetPosition, float targetRadius)
    {
        var distance = camera.Orthographic ? camera.NearClip + targetRadius : camera.GetFillCameraViewDistance(targetRadius);
        camera.Transform.Position = targetPosition - camera.Transform.Forward * distance;
        if (camera.Orthographic) camera.OrthographicSize = targetRadius / MathF.Min(camera.Aspect, 1);
    }

    /// <summary>Shows all meshes of the object, switched off parts included.</summary>
    public static void FillCameraView(this Camera camera, SceneObject gameObject)
    {
        var corners = gameObject.GetComponentsInChildren<MeshFilter>(includeInactive: true)
            .SelectMany(part => part.SharedMesh?.Vertices.Select(part.Transform.TransformPoint) ?? []).ToArray();
        var middle = corners.Average();
        camera.FillCameraView(middle, corners.Max(corner => corner.Distance(middle)));
    }

    /// <summary>How far a perspective camera stands from a sphere that just fits into the narrower side of its view.</summary>
    public static float GetFillCameraViewDistance(this Camera camera, float targetRadius)
    {
        var vertical = camera.FieldOfView * Radians;
        var horizontal = 2 * MathF.Atan(MathF.Tan(vertical / 2) * camera.Aspect);
        return targetRadius / MathF.Sin(MathF.Min(vertical, horizontal) / 2);
    }
}
