/*
 * Runs single enemy tasks against a bare agent, without a behaviour graph around them. Run binds a
 * task to the blackboard, executes it and updates it by hand, so most tests never step the host
 * and nothing else moves meanwhile. Results are read from the task, from the blackboard or from
 * the agent's transform, which is the transform of the blackboard's own object. Ground and Marble
 * build the surroundings, and they have to exist before the task runs.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphs;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class EnemyTaskTests : IDisposable
{
    private const float MarbleSpeed = 4;

    private readonly HeadlessHost host = new();
    private readonly Blackboard board = new SceneObject("Agent").AddComponent<Blackboard>();

    public EnemyTaskTests() => host.Step();

    public void Dispose() => host.Dispose();

    private Transform Agent => board.Transform;

    /// <summary>
    /// With 0 updates the task is only executed, and the caller does the updating.
    /// </summary>
    private T Run<T>(T task, int updates = 1) where T : ActionTask
    {
        task.Bind(board);
        task.Execute();
        for (var i = 0; i < updates; i++) task.Update();
        return task;
    }

    /// <summary>
    /// The box is 4 high and its centre lies 2 below the given top, so the surface is exactly at
    /// that height. The layer marks it as ground for the tasks.
    /// </summary>
    private static void Ground(float fromZ, float toZ, float top) =>
        BallRun.AddFloor(new Vector3(0, top - 2, (fromZ + toZ) / 2), new Vector3(9, 4, toZ - fromZ)).SceneObject.Layer = Layers.Ground;

    private static List<Vector3> Along(params float[] z) => [.. z.Select(distance => Vector3.Forward * distance)];

    private static void Near(Vector3 expected, Vector3 actual) =>
        Assert.True(expected.Distance(actual) < 0.005f, $"{actual}, not {expected}");

    private static GameEntity Marble(Vector3 position, TeamType team = TeamType.Team1)
    {
        var entity = new SceneObject("Marble").AddComponent<GameEntity>();
        entity.Transform.Position = position;
        entity.Team = team;
        // Rolls along +x, at right angles to the line from the agent to a marble ahead of it, so a
        // lead shows up in x alone.
        entity.SceneObject.AddComponent<Rigidbody>().Velocity = new Vector3(MarbleSpeed, 0, 0);
        return entity;
    }

    [Theory]
    [InlineData(2, false, 1.755f, 0.959f)]
    [InlineData(2, true, 1.755f, -0.959f)]
    [InlineData(0, false, 0, 0)]
    public void The_patrol_point_lies_half_a_radian_ahead(float radius, bool clockwise, float x, float z)
    {
        // The agent is straight above the centre, so its own angle counts as 0. Half a radian on a
        // radius of 2 gives x = 2 cos 0.5 = 1.755 and z = 2 sin 0.5 = 0.959.
        var task = Run(
            new GetCircleLocation { center = Vector3.Down, patrolRadius = radius, directionClockwise = clockwise, location = new() });
        Near(new Vector3(x, -1, z), task.location.Value);
    }

    [Fact]
    public void The_closest_enemy_is_the_first_living_opponent_in_reach()
    {
        // The agent's team is left at its default, and the marble of TeamType.None counts as its
        // teammate.
        board.SceneObject.AddComponent<GameEntity>();
        var teammate = Marble(Vector3.Right, TeamType.None);
        var uncontrollable = Marble(Vector3.Forward);
        var dead = Marble(Vector3.Forward);
        var destroyed = Marble(Vector3.Forward);
        var tooFar = Marble(Vector3.Forward * 4);
        var expected = Marble(Vector3.Forward * 3);
        var equallyFar = Marble(Vector3.Back * 3);
        uncontrollable.Controllable = false;
        dead.Kill();
        EngineObject.DestroyNow(destroyed.SceneObject);
        // The first four are closer than the expected one and must be passed over for other
        // reasons than distance. The last two are both 3 away, so their order in the list decides.
        board.Set("all", new List<GameEntity> { teammate, uncontrollable, dead, destroyed, tooFar, expected, equallyFar });
        board.Set("radius", 3f);

        var task = Run(new GetClosestEnemy
        {
            entities = board.Find<List<GameEntity>?>("all"),
            radius = board.Find<float>("radius"),
            enemy = board.Find<GameEntity?>("enemy"),
        });
        Assert.Same(expected, task.enemy.Value);
        // The task is linked to the blackboard variable and sees the new radius at its next
        // update. A distance of 3 was within a radius of 3, but is beyond 2.9, and the earlier
        // result has to be cleared.
        board.Set("radius", 2.9f);
        task.Update();
        Assert.Null(task.enemy.Value);
    }

    [Theory]
    [InlineData(8, MarbleSpeed * 4 / 8)] // Meanwhile the enemy covers the 4 units between them.
    [InlineData(0, 0)]
    public void Enemies_aim_ahead_of_a_rolling_marble_unless_the_speed_is_zero(float speed, float lead)
    {
        // At speed 8 the enemy needs 4 / 8 = 0.5 seconds to get there, in which the marble rolls 2
        // units along x. A speed of 0 would never arrive, so the expected lead is 0.
        var marble = Marble(Vector3.Forward * 4);
        marble.Speed = speed;
        board.Set("enemy", marble);
        var search = Run(new GetEnemyLocation
        {
            enemy = board.Find<GameEntity?>("enemy"),
            location = board.Find<Vector3>("place"),
            compensateForVelocity = true,
        });

        // The first task reads the speed from the marble, the second one is told.
        Run(new PredictDirection { Target = marble.GetComponent<Rigidbody>(), AttackSpeed = speed });

        Assert.False(search.IsRunning);
        Near(new Vector3(lead, 0, 4), search.location.Value);
        Near(new Vector3(lead, 0, 4).Normalized, Agent.Forward);
    }

    /// <summary>The ground is checked every 0.25 units, up to 1.75. The last 0.5 units are left out, and before a wall 0.75.</summary>
    [Theory]
    [InlineData(9, 0, 1.25f)]
    [InlineData(1.1f, 0.4f, 1.25f)]
    [InlineData(1.1f, -1.5f, 0.5f)]
    [InlineData(1.1f, 0.9f, 0.25f)]
    [InlineData(0.3f, -1.5f, null)]
    public void A_path_along_the_ground_ends_before_drops_and_walls(float edge, float heightBeyond, float? end)
    {
        // With a drop at 1.1 the last good check is at 1, and 1 - 0.5 leaves 0.5. With a wall
        // there, 1 - 0.75 leaves 0.25. A step of 0.4 is no wall, so the path reaches 1.75 - 0.5 =
        // 1.25. With a drop at 0.3 the last good check is 0.25, which is less than the part left
        // out, so the path is empty.
        Ground(-5, edge, 0);
        Ground(edge, 20, heightBeyond);
        Run(new RaycastPath { From = Vector3.Zero, To = Vector3.Forward * 2, Path = board.Find<List<Vector3>>("path") });
        var path = board.Get<List<Vector3>>("path");

        if (end is null) Assert.Empty(path);
        else Assert.Equal(end.Value, path[^1].z, 0.01f);
    }

    [Theory]
    [InlineData(3)]
    [InlineData(-3)]
    public void An_enemy_in_front_of_a_wall_or_a_drop_turns_on_the_spot(float heightAhead)
    {
        // The target is behind the enemy, which would otherwise walk on while it turns.
        Ground(-5, 0.01f, 0);
        Ground(0.01f, 9, heightAhead);
        var task = Run(new GetIntoPosition { Target = Vector3.Back * 4, MoveSpeed = 5, RotateSpeed = 180, AngleDifference = 5 }, 10);
        Near(Vector3.Zero, Agent.Position);

        for (var i = 0; i < 100; i++) task.Update();
        Assert.False(task.IsRunning);
        // The task may stop within 5 degrees of its target; the range grants one more.
        Assert.InRange(Agent.Forward.Angle(Vector3.Back * 4 - Agent.Position), 0, 6);
    }

    [Theory]
    [InlineData(false, false, "1 2 3 3 3 3 3 3 3")]
    [InlineData(true, false, "1 2 3 1 2 3 1 2 3")]
    [InlineData(true, true, "1 2 3 3 2 1 1 2 3")] // It visits the point at each end twice.
    public void An_enemy_follows_its_path_once_in_a_loop_or_back_and_forth(bool loop, bool patrol, string places)
    {
        // The speed is high enough to reach the next point in a single update, so each update
        // yields one place. No update is made here, or the first place would be missing from the
        // list.
        var task = Run(new FollowPath { path = Along(1, 2, 3), speed = 1000, loop = loop, patrol = patrol }, 0);
        var visited = Enumerable.Range(0, 9).Select(_ =>
        {
            task.Update();
            return Agent.Position.z;
        });

        Assert.Equal(places, string.Join(' ', visited));
        // The places are computed lazily while they are joined above, so this has to come
        // afterwards; earlier, the task would not have been updated yet.
        Assert.Equal(loop, task.IsRunning);
    }

    [Theory]
    [InlineData(9, -1)]
    [InlineData(1, 0)]
    public void An_enemy_clamped_to_the_ground_can_cross_gaps(float groundEnds, float height)
    {
        // The ground lies 1 below the path. Where it reaches the end of the path, the agent
        // finishes on it at -1; where it ends at 1, the agent finishes at the path's own height of
        // 0.
        Ground(-5, groundEnds, -1);
        Assert.False(Run(new FollowPath { path = Along(0, 2, 4), speed = 2, clamp = true }, 120).IsRunning);
        Near(new Vector3(0, height, 4), Agent.Position);
    }

    [Fact]
    public void An_enemy_joins_its_path_at_the_first_of_the_nearest_points()
    {
        // The agent is at 0, so the points 1 and -1 are equally near and the lower index wins.
        board.Set("path", Along(5, 1, -1));
        Run(new PickClosestEntryPath { path = board.Find<List<Vector3>>("path"), pathIndex = board.Find<int>("at") });
        Assert.Equal(1, board.Get<int>("at"));
    }

    [Fact]
    public void A_tween_along_a_path_has_a_constant_speed_once_played()
    {
        var tween = board.Find<Tween?>("tween");
        // The path is 3 long and takes 2 seconds, so it is at 1.5 after one second. Equal time for
        // each pair of points would give 1 instead. The repeated point adds a stretch without
        // length, which must not cost any time.
        Run(new CreateMovementOnPathTween { Path = Along(0, 1, 1, 3), Duration = 2, CreatedTween = tween });
        // The task only creates the tween. A second passes here to show that it doesn't start by
        // itself.
        host.Step(1);
        Near(Vector3.Zero, Agent.Position);
        tween.Value!.Eased(Ease.Linear).Play();
        host.Step(1);
        Near(Vector3.Forward * 1.5f, Agent.Position);
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(1, 0)]
    public void Tracking_turns_the_enemy_only_during_its_duration(float duration, float forward)
    {
        // The agent looks along +z at first. After one update it faces +x, so z is 0, unless the
        // duration is already over.
        Run(new Track { Target = Vector3.Right, Duration = duration });
        Assert.Equal(forward, Agent.Forward.z, 0.001f);
    }

    [Fact]
    public void A_repeated_sound_ends_with_its_task()
    {
        var task = Run(new RepeatAudioWitchChannel { audioClip = Sounds.Find("saw-blade"), audioMixerGroup = new() }, 5);
        // Five updates must not have started five sources.
        Assert.Single(SceneManager.FindAll<Engine.Audio.AudioSource>(), source => source.IsPlaying);
        task.EndAction();
        // The sources have to be gone after this step, not merely silent.
        host.Step();
        Assert.Empty(SceneManager.FindAll<Engine.Audio.AudioSource>());
    }
}
