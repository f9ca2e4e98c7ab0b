using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Renders a camera to new textures, one job at a time. Each job carries a payload for the derived class.</summary>
public abstract class CameraSnapshot<T> : Component
{
    [Stored] private Camera camera = null!;
    private readonly Queue<RenderJob> renderQueue = [];
    private bool rendering;
    private bool prevEnabled;
    private Rect prevRect;
    private uint prevMask;
    private RenderTexture? prevTarget;

    public sealed class RenderJob
    {
        public required T Payload { get; init; }
        public TextureFormat TextureFormat { get; init; } = TextureFormat.RGBA32;
        public bool UseMipMaps { get; init; }
    }

    public Camera Camera
    {
        get => camera;
        set => camera = value;
    }

    /// <summary>Renders immediately. If this is called during another job, the new job is queued instead.</summary>
    public void Render(T payload, TextureFormat textureFormat, bool useMipMaps)
    {
        var job = new RenderJob { Payload = payload, TextureFormat = textureFormat, UseMipMaps = useMipMaps };
        renderQueue.Enqueue(job);
        OnJobAdded(job);
        if (!rendering) RenderMeshNow();
    }

    protected virtual void OnJobAdded(RenderJob job) { }

    /// <summary>Sets up the camera. It's disabled during the job, which calls Camera.Render itself.</summary>
    protected virtual void OnPreSnapshot(RenderJob job) { }

    /// <summary>Receives the rendered texture. It's a new one, owned by the requester of the job.</summary>
    protected virtual void OnPostSnapshot(RenderJob job, Texture2D texture) { }

    /// <summary>Restores the camera settings from before the job.</summary>
    protected virtual void RestoreCamera()
    {
        camera.Enabled = prevEnabled;
        camera.Viewport = prevRect;
        camera.CullingMask = prevMask;
        camera.TargetTexture = prevTarget;
    }

    private void RenderMeshNow()
    {
        rendering = true;
        while (renderQueue.TryDequeue(out var job)) Render(job);
        rendering = false;
    }

    /// <summary>
    /// Renders one job. Restores the camera only after an error. After a success, derived classes that share the camera do that in
    /// OnPostSnapshot.
    /// </summary>
    private void Render(RenderJob job)
    {
        if (camera is not { IsAlive: true })
        {
            EngineLog.Error("A picture was asked for without a camera.", this);
            return;
        }

        prevEnabled = camera.Enabled;
        prevRect = camera.Viewport;
        prevMask = camera.CullingMask;
        prevTarget = camera.TargetTexture;
        try
        {
            camera.Enabled = false;
            OnPreSnapshot(job);
            OnPostSnapshot(job, camera.RenderToTexture(job.TextureFormat, job.UseMipMaps));
        }
        catch (Exception error)
        {
            // This may be a player's camera, so it must not stay disabled.
            EngineLog.Exception(error, this);
            RestoreCamera();
        }
    }
}
