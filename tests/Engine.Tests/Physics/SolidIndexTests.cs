/*
 * Checks SolidIndex against a plain search through a list. Add, Move and Remove keep the index and
 * the list of solids in step, so after each random change both must give the same answer to a box
 * query and a ray.
 */
using System.Numerics;
using Jitter2.LinearMath;
using Rollendra.Engine.Physics.Solver;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

public sealed class SolidIndexTests
{
    /// <summary>
    /// The fixed seed repeats the same sequence in each run, so a failure can be reproduced.
    /// </summary>
    private readonly Random random = new(1);
    private readonly SolidIndex index = new();
    private readonly List<Solid> solids = [];

    [Theory]
    [InlineData(0)]
    [InlineData(2500)]
    public void The_index_finds_the_same_as_a_search_through_all_solids(int initialCount)
    {
        for (var i = 0; i < initialCount; i++) Add(RandomPosition());
        for (var round = 0; round < 2000; round++)
        {
            // Having two solids here means that one is left after the removal below, so there is
            // always one to pick.
            if (solids.Count < 2 || random.Next(2) == 0) Add(RandomPosition());
            Move(solids[random.Next(solids.Count)]);
            if (random.Next(4) == 0) Remove(solids[random.Next(solids.Count)]);

            var (from, direction) = (RandomPosition(), RandomPosition() - RandomPosition());
            var box = new JBoundingBox(from, from + new Vector3(4));
            var found = new List<Solid>();
            index.Find(box, found);
            var expected = solids.Where(solid => !JBoundingBox.Disjoint(solid.WorldBoundingBox, box));
            // Sorted by place in the list, because the order in which the index finds solids
            // doesn't matter.
            Assert.Equal(expected, found.OrderBy(solids.IndexOf));

            // Where the ray first hits a solid, from 0 to 1, or 1 if it hits none.
            var fraction = 1f;
            index.RayCast(from, direction, _ => true, ref fraction, out _);
            var hits = solids.Select(solid => solid.RayCast(from, direction, out _, out var hit) ? hit : 1);
            // The appended 1 stands for a miss, and also caps hits beyond the ray's end.
            Assert.Equal(hits.Append(1).Min(), fraction);
        }
    }

    [Fact]
    public void Ten_thousand_solids_in_one_place_can_be_found_and_removed()
    {
        var box = new JBoundingBox(-Vector3.One, Vector3.One);
        var found = new List<Solid>();
        for (var i = 0; i < 10_000; i++) Add(Vector3.Zero);
        index.Find(box, found);
        Assert.Equal(10_000, found.Count);

        found.Clear();
        // Empties only the index. The helper Remove would change the list while ForEach walks
        // through it, which throws.
        solids.ForEach(index.Remove);
        Add(Vector3.Zero);
        index.Find(box, found);
        Assert.Same(solids[^1], Assert.Single(found));
    }

    private Vector3 RandomPosition() => new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * 30;

    private void Add(Vector3 position)
    {
        var solid = new Solid(0, null!, new BoxShape(Vector3.One));
        solid.SetPose(position, Quaternion.Identity);
        // The box is fitted after the pose is set and before the index receives the solid.
        solid.FitTreeBox();
        index.Add(solid);
        solids.Add(solid);
    }

    private void Move(Solid solid)
    {
        solid.SetPose(RandomPosition(), Quaternion.Identity);
        // The index hears of a move only if GrowTreeBox returns true, so queries must also be
        // right after moves that it wasn't told about.
        if (solid.GrowTreeBox(solid.ExactBox)) index.Update(solid);
    }

    private void Remove(Solid solid)
    {
        index.Remove(solid);
        solids.Remove(solid);
    }
}
