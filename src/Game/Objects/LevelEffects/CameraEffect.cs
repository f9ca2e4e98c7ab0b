using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Sets where the players' cameras stand and how wide their view is.</summary>
public sealed class CameraEffect : LevelBehavior
{
    [BuilderField][field: Stored] public bool Orthographic { get; set; }

    [BuilderField][field: Stored] public int OrthographicSize { get; set; } = 8;

    [BuilderField][field: Stored] public float PerspectiveFov { get; set; } = 50;

    [BuilderField][field: Stored] public float FollowSpeed { get; set; } = 5;

    [BuilderField][field: Stored] public Vector3 PerspectiveOffset { get; set; } = new(9, 14, -9);

    /// <summary>Gives the cameras of all players the projection and the distance that the author has chosen.</summary>
    protected override void OnStart()
    {
        foreach (var camera in Views)
        {
            camera.Orthographic = Orthographic;
            camera.OrthographicSize = OrthographicSize;
            camera.FieldOfView = PerspectiveFov;
            if (camera.GetComponent<Follow>() is { } follow)
            {
                follow.Offset = PerspectiveOffset;
                follow.FollowSpeed = FollowSpeed;
            }

            // A camera for all players zooms with their distance. This makes OrthographicSize the smallest size of its view.
            if (Orthographic && OrthographicSize != 0 && camera.GetComponent<SeeAllCamera>() is { } sharedCamera)
                sharedCamera.OrthographicScale = OrthographicSize / sharedCamera.MinDistance;
        }
    }
}
