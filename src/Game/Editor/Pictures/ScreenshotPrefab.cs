using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

/// <summary>Renders the thumbnail of a block or group from the palette, for its card or for the workshop.</summary>
public sealed class ScreenshotPrefab : Component
{
    /// <summary>
    /// Returns a texture with a transparent background, which the caller has to destroy. The task is already completed when it's returned.
    /// </summary>
    public Task<Texture2D> SnapScreenshot(string prefabId, int width, int height, bool renderBounds, bool hideEditorGraphics)
    {
        SceneObject? sample = null;
        try
        {
            sample = BuilderManager.Instance.PrefabProvider.CreatePrefabFromId(prefabId, placeholder: true).SceneObject;
            if (hideEditorGraphics)
                sample.GetComponentsInChildren<EditorGraphic>(includeInactive: true).ForEach(graphic => DestroyNow(graphic.SceneObject));

            // Unlike the level's lamps, a group's own lamps belong in its picture.
            sample.GetComponentsInChildren<Light>(includeInactive: true).ForEach(light => light.CullingMask = Layers.All);

            // No need to undo this: the sample is destroyed below.
            EditorBehaviour.ShowAsInPlay(sample, hideEditorGraphics);

            Texture2D? picture = null;
            var camera = GetComponent<RenderMeshWithBounds>()!;
            camera.RenderBounds = renderBounds;
            var job = new RenderMesh.MeshJob
            {
                Width = width,
                Height = height,
                ObjectFactory = () => sample,
                Callback = result => picture = result,
            };
            camera.Render(job, TextureFormat.RGBA32, useMipMaps: true);
            return Task.FromResult(picture ?? throw new InvalidOperationException($"There is no picture of [{prefabId}]."));
        }
        catch (Exception error)
        {
            // Don't throw: callers expect the exception in the task, as from an async method.
            return Task.FromException<Texture2D>(error);
        }
        finally
        {
            DestroyNow(sample);
            LevelModels.ReleaseUnshown();
        }
    }
}
