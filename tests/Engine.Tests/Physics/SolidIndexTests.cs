using System.Numerics;
using Jitter2.LinearMath;
using Rollendra.Engine.Physics.Solver;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

public sealed class SolidIndexTests
{
    private readonly Random random = new(1);
    private readonly SolidIndex index = new();
    private readonly List<Solid> solids = [];

    [Theory]
    [InlineData(0)]
    [InlineData(2500)]
    public void It_finds_what_a_look_at_every_solid_finds_while_they_come_move_and_go(int initialCount)
    {
        for (var i = 0; i < initialCount; i++) Add(RandomPosition());
        for (var round = 0; round < 2000; round++)
        {
            if (solids.Count < 2 || random.Next(2) == 0) Add(RandomPosition());
            Move(solids[random.Next(solids.Count)]);
            if (random.Next(4) == 0) Remove(solids[random.Next(solids.Count)]);

            var (from, direction) = (RandomPosition(), RandomPosition() - RandomPosition());
            var box = new JBoundingBox(from, from + new Vector3(4));
            var found = new List<Solid>();
            index.Find(box, found);
            Assert.Equal(solids.Where(solid => !JBoundingBox.Disjoint(solid.WorldBoundingBox, box)), found.OrderBy(solids.IndexOf));

            var fraction = 1f;
            index.RayCast(from, direction, _ => true, ref fraction, out _);
            Assert.Equal(solids.Select(solid => solid.RayCast(from, direction, out _, out var at) ? at : 1).Append(1).Min(), fraction);
        }
    }

    [Fact]
    public void A_heap_in_one_place_is_found_whole_and_can_be_taken_away()
    {
        var box = new JBoundingBox(-Vector3.One, Vector3.One);
        var found = new List<Solid>();
        for (var i = 0; i < 10_000; i++) Add(Vector3.Zero);
        index.Find(box, found);
        Assert.Equal(10_000, found.Count);

        found.Clear();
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
        solid.FitTreeBox();
        index.Add(solid);
        solids.Add(solid);
    }

    private void Move(Solid solid)
    {
        solid.SetPose(RandomPosition(), Quaternion.Identity);
        if (solid.GrowTreeBox(solid.ExactBox)) index.Update(solid);
    }

    private void Remove(Solid solid)
    {
        index.Remove(solid);
        solids.Remove(solid);
    }
}
